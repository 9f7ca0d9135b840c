import { beforeEach, expect, test } from 'vitest';
import { DEFAULT_STRETCH } from '#shared/text/stretch.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import * as store from '../store.ts';
import { projectWith } from '../testing.ts';

const { get, set } = store;

beforeEach(() => {
  const project = projectWith([{ id: 'title', kind: 'text', start: 1, duration: 2, text: DEFAULT_TEXT }]);
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null, playhead: 0 });
  store.setStretch('title', {});
});

const title = () => get().project.clips.title!;
const keys = () => title().keys?.['text.stretch']?.map(({ t, v }) => [Math.round(t * 30), v]);

test('a stretch runs from the playhead as far as its clip goes, in place of what was there', () => {
  store.runStretch('title', 'out', 1);
  expect(keys()).toEqual([
    [0, 0],
    [30, 1],
  ]);
  set({ playhead: 1.5 });
  store.runStretch('title', 'back', 0.4);
  set({ playhead: 2.8 });
  store.runStretch('title', 'both', 0.6);
  expect(keys()).toEqual([
    [0, 0],
    [15, 1],
    [27, 0],
    [30, 1],
    [54, 0],
    [56, 1],
    [58, 1],
    [60, 0],
  ]);
  set({ playhead: 9 });
  store.runStretch('title', 'out', 1);
  expect(keys()?.slice(-2)).toEqual([
    [59, 0],
    [60, 1],
  ]);
  store.setStretch('title', null);
  expect([title().keys, title().text!.stretch]).toEqual([undefined, undefined]);
});

test('a word grows where it was told to, until it is told so again', () => {
  store.pickStretch('title', 0, 2);
  store.pickStretch('title', 1, 3);
  store.pickStretch('title', 0, 2);
  expect(title().text!.stretch).toEqual({ ...DEFAULT_STRETCH, picks: { 1: 3 } });
});
