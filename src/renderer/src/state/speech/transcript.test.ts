import '../testing.ts';
import { beforeEach, expect, test } from 'vitest';
import { transcriptItems } from '#shared/speech/transcript.ts';
import * as store from '../store.ts';
import { asset, projectWith } from '../testing.ts';

const { get, set, useTranscript } = store;
const ITEMS = transcriptItems(
  [
    { text: 'one', start: 1.01, end: 1.5, file: 'film', index: 0 },
    { text: 'two', start: 1.6, end: 2, file: 'film', index: 1 },
    { text: 'x', start: 3, end: 3.01, file: 'film', index: 2 },
    { text: 'y', start: 3.01, end: 3.5, file: 'film', index: 3 },
  ],
  10,
);

beforeEach(() => {
  const project = projectWith([{ id: 'a', assetId: 'film', start: 0, duration: 10 }]);
  project.assets.film = asset({ id: 'film' });
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null });
  store.showText(ITEMS);
});

test('picked words are cut out of the film on whole frames', () => {
  expect(store.cutPickedText()).toBe(false);
  store.pickText(2, 2);
  expect(store.pickedRange()).toEqual({ start: 1.6, end: 2 });
  expect(store.cutPickedText()).toBe(true);
  const pieces = Object.values(get().project.clips).map(({ start, duration }) => [start, Number(duration.toFixed(4))]);
  expect(pieces).toEqual([
    [0, 1.6],
    [1.6, 8],
  ]);
  expect([useTranscript.getState().sel, get().past.length]).toEqual([null, 1]);
});

test('what isn’t a frame long, isn’t known yet or lies on a locked track isn’t cut', () => {
  store.pickText(4, 4);
  expect(store.cutPickedText()).toBe(false);
  store.showText(ITEMS, true);
  store.pickText(1, 2);
  expect(store.cutPickedText()).toBe(false);
  store.showText(ITEMS);
  store.edit((draft) => {
    draft.tracks[0]!.locked = true;
  });
  store.pickText(1, 2);
  expect([store.cutPickedText(), store.isPickLocked()]).toEqual([false, true]);
});

test('text and clips are never picked together', () => {
  store.select(['a']);
  store.pickText(1, 2);
  expect(get().selection).toEqual([]);
  store.select(['a']);
  expect(useTranscript.getState().sel).toBeNull();
});

test('a word is gone to on its first frame', () => {
  store.goToText(1.01);
  expect(get().playhead).toBeCloseTo(31 / 30);
  store.goToText(1.6);
  expect(get().playhead).toBeCloseTo(1.6);
});
