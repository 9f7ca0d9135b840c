import '../testing.ts';
import { beforeEach, expect, test } from 'vitest';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import * as store from '../store.ts';
import { asset, host, projectWith } from '../testing.ts';

const { get, set } = store;
const title = () => get().project.clips.title!;

store.keepSoundsInStep();
host.writeSfx = async (name) => `/sfx/${name}`;

function haveSounds(...ids: string[]): void {
  store.edit((draft) => {
    for (const id of ids)
      draft.assets[id] = asset({ id, kind: 'audio', path: `/sfx/qirvane-sfx-${id}-v2.wav`, duration: 0.5 });
  });
}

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

test('a marked word that is typed anew stays marked, whatever it is in between', () => {
  store.toggleMark('title', 1);
  let step: ReturnType<typeof store.inOneStep> = null;
  const type = (content: string) => {
    step = store.inOneStep(() => store.updateText('title', { content }), step);
    return title().text!.marks!.words;
  };
  const typed = ['Save 5 on everything today', 'Save  on everything today', 'Save 70% on everything today'];
  expect(typed.map(type)).toEqual([[1], [], [1]]);
  expect(type('We all save 70% on everything today')).toEqual([3]);
});

test('a decoration keeps its colour when it becomes another one', () => {
  store.setDeco('title', 'stars', '#ff5fa2');
  store.setDeco('title', 'dust');
  expect(title().text!.deco).toEqual({ kind: 'dust', color: '#ff5fa2' });
  store.setDeco('title', null);
  expect(title().text).not.toHaveProperty('deco');
});

test('the sounds of a text go with it, are as loud as they were made, and go when they are turned off', async () => {
  haveSounds('pop-bubble', 'pop-cork');
  const sounds = () => title().textSound!.clips.map((id) => get().project.clips[id]!);
  store.updateClip('title', { anim: { in: { id: 'pop', duration: 0.5 } } });
  store.setDeco('title', 'confetti');

  await store.setTextSound('title', true);
  expect(sounds().map(({ start, volume }) => [start, volume])).toEqual([
    [1, 0.75],
    [1.5, 0.75],
  ]);
  store.updateClip(sounds()[1]!.id, { volume: 0.2 });
  store.updateClip('title', { start: 2 });
  await expect.poll(() => sounds().map(({ start }) => start)).toEqual([2, 2.5]);
  expect(sounds()[1]!.volume).toBe(0.2);

  store.select(['title']);
  store.duplicateSelection();
  const copy = () => get().project.clips[get().selection[0]!]!;
  await expect.poll(() => copy().textSound!.clips).toHaveLength(2);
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

test('a copy has its sounds also when what was done before they came is undone', async () => {
  haveSounds('pop-bubble');
  store.updateClip('title', { anim: { in: { id: 'pop', duration: 0.5 } } });
  await store.setTextSound('title', true);
  // The sounds of a project that is only now opened stay as they are.
  await new Promise((done) => setTimeout(done));
  store.select(['title']);
  store.duplicateSelection();
  const [copy = ''] = get().selection;
  store.toggleMarker(3);
  const sounds = () => get().project.clips[copy]!.textSound!.clips;
  await expect.poll(sounds).toHaveLength(1);
  store.undo();
  await expect.poll(sounds).toHaveLength(1);

  // One that was deleted by hand doesn't come back.
  store.select(sounds());
  store.deleteSelection();
  store.toggleMarker(3);
  await new Promise((done) => setTimeout(done, 50));
  expect(sounds()).toEqual([]);
});

test('the sounds of a piece go on over a clean cut, and with its halves where a hand splits it', async () => {
  haveSounds('click-tick', 'ding-high');
  const id = store.addUiPieceClip('counter', { style: 'countdown', number: 6 });
  store.updateClip(id, { start: 2, duration: 8 });
  await store.setTextSound(id, true);
  // The sounds of a project that is only now opened stay as they are.
  await new Promise((done) => setTimeout(done));
  const heard = () =>
    Object.values(get().project.clips)
      .filter(({ kind }) => kind === 'audio')
      .map(({ start, volume }) => [+start.toFixed(2), volume])
      .sort(([a], [b]) => a! - b!);
  const ticks = (...starts: number[]) => starts.map((start) => [start, 0.3]);
  for (const sound of get().project.clips[id]!.textSound!.clips) store.updateClip(sound, { volume: 0.3 });
  expect(heard()).toEqual(ticks(2.3, 3.3, 4.3, 5.3, 6.3, 7.3, 8.3));

  store.cutTimeRanges([
    { start: 3, end: 3.5 },
    { start: 5, end: 6.5 },
  ]);
  await expect.poll(heard).toEqual(ticks(2.3, 3.3, 4.3, 5.3, 6.3, 7.3));
  // Any part turns them off and on for all.
  const [, part] = Object.values(get().project.clips).filter(({ ui }) => ui);
  await store.setTextSound(part!.id, false);
  expect(heard()).toEqual([]);
  await store.setTextSound(part!.id, true);
  await expect.poll(() => heard().map(([at]) => at)).toEqual([2.3, 3.3, 4.3, 5.3, 6.3, 7.3]);
  for (let i = 0; i < 3; i++) store.undo();
  store.select([id]);
  store.splitAtPlayhead(false, 6);
  await expect.poll(heard).toEqual(ticks(2.3, 3.3, 4.3, 5.3, 6.3, 7.3, 8.3, 9.3));
  store.select([id]);
  store.deleteSelection();
  expect(heard()).toEqual(ticks(6.3, 7.3, 8.3, 9.3));
});
