import '../testing.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import * as store from '../store.ts';
import { asset, host, projectWith } from '../testing.ts';

const { get, set } = store;
const title = () => get().project.clips.title!;

beforeEach(() => {
  const text = { ...DEFAULT_TEXT, content: 'Save 50% on everything today' };
  const project = projectWith([{ id: 'title', kind: 'text', start: 1, duration: 3, text }]);
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null });
});

test('words are marked in the order of the text, and only those that it has', () => {
  store.toggleMark('title', 3);
  store.setMarks('title', { words: [3, 0, 9, 0], kind: 'circle' });
  expect(title().text!.marks).toEqual({ words: [0, 3], kind: 'circle', color: store.EXTRA_COLOR });
  expect(store.autoMarks('title')).toEqual([1]);
  store.toggleMark('title', 1);
  expect(title().text!.marks).toMatchObject({ words: [], kind: 'circle' });
  store.setMarks('title', null);
  expect(title().text).not.toHaveProperty('marks');
});

test('a decoration keeps its colour when it becomes another one', () => {
  store.setDeco('title', 'stars', '#ff5fa2');
  store.setDeco('title', 'dust');
  expect(title().text!.deco).toEqual({ kind: 'dust', color: '#ff5fa2' });
  store.setDeco('title', null);
  expect(title().text).not.toHaveProperty('deco');
});

test('the sounds of a text go with it, are as loud as they were made, and go when they are turned off', async () => {
  host.writeSfx = async (name) => `/sfx/${name}`;
  store.edit(({ assets }) => {
    for (const id of ['pop-bubble', 'pop-cork'])
      assets[id] = asset({ id, kind: 'audio', path: `/sfx/qirvane-sfx-${id}-v1.wav`, duration: 0.5 });
  });
  const sounds = () => title().textSound!.clips.map((id) => get().project.clips[id]!);
  store.updateClip('title', { anim: { in: { id: 'pop', duration: 0.5 } } });
  store.setDeco('title', 'confetti');
  store.keepSoundsInStep();

  await store.setTextSound('title', true);
  expect(sounds().map(({ start, volume }) => [start, volume])).toEqual([
    [1, 0.75],
    [1.5, 0.75],
  ]);
  store.updateClip(sounds()[1]!.id, { volume: 0.2 });
  store.updateClip('title', { start: 2 });
  await vi.waitFor(() => expect(sounds().map(({ start }) => start)).toEqual([2, 2.5]));
  expect(sounds()[1]!.volume).toBe(0.2);

  store.select(['title']);
  store.duplicateSelection();
  const copy = () => get().project.clips[get().selection[0]!]!;
  await vi.waitFor(() => expect(copy().textSound!.clips).toHaveLength(2));
  expect(copy().textSound!.clips).not.toContain(sounds()[0]!.id);
  store.undo();

  const [first] = sounds();
  await store.setTextSound('title', false);
  expect([title().textSound, get().project.clips[first!.id]]).toEqual([undefined, undefined]);
  // Turned off before they were there.
  const placing = store.setTextSound('title', true);
  store.setTextSound('title', false);
  await placing;
  expect(title().textSound).toBeUndefined();
});
