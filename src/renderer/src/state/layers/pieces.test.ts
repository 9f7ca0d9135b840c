/*
 * Adds ready-made pieces to the timeline through the store and checks where they land, how long
 * they last and how later changes to their settings reach the clip. Every test begins with one
 * clip of 20 seconds and the playhead at 4. Several tests change the same piece step by step, so
 * their calls depend on the order.
 */
import '../testing.ts';
import { beforeEach, expect, it, test } from 'vitest';
import * as store from '../store.ts';
import { projectWith } from '../testing.ts';

const { get, set } = store;
const clip = (id: string) => get().project.clips[id]!;

beforeEach(() => {
  const project = projectWith([{ id: 'talk', start: 0, duration: 20 }]);
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null, playhead: 4, lang: 'en' });
});

it('a piece stands at its kind’s height, fits into the frame, and lasts long enough, in one undo step', () => {
  const follow = store.addUiPieceClip('follow', { text: 'Done', kind: 'like' });
  // The kind passed as the first argument wins over the one in the settings.
  expect(clip(follow)).toMatchObject({ name: 'Follow', start: 4, duration: 3, ui: { kind: 'follow', text: 'Done' } });
  expect(clip(follow).transform).toMatchObject({ x: 0, y: 130, scale: 1 });
  expect(get().past).toHaveLength(1);

  const chat = store.addUiPieceClip('chatScreen');
  expect(clip(chat).duration).toBe(6);
  // The scale comes to about 0.94 / 1.1 = 0.855.
  expect(1.1 * 1080 * clip(chat).transform.scale).toBeCloseTo(0.94 * 1080);

  const { y } = clip(store.addUiPieceClip('notifs')).transform;
  // A precision of -1 allows a difference of just under 5, so y has to be about -108.
  expect(y - (0.74 * 1080) / 2).toBeCloseTo(-0.47 * 1080, -1);
});

it('a short picked clip doesn’t make a piece too short, and all of it has room', () => {
  store.updateClip('talk', { duration: 1 });
  set({ textOverPicked: true, selection: ['talk'], playhead: 3.5 });
  const later = store.addTextClip('Later');
  store.updateClip(later, { start: 2 });
  store.select(['talk']);
  const piece = store.addUiPieceClip('notify');
  // It starts with the picked clip, not at the playhead, and lasts 3 seconds although that clip
  // lasts 1. It thus runs into the text at 2 and needs another track.
  expect(clip(piece)).toMatchObject({ start: 0, duration: 3 });
  expect(clip(piece).trackId).not.toBe(clip(later).trackId);
});

it('a background lies under everything until the end of the film', () => {
  const id = store.addUiPieceClip('bg');
  // 16 seconds are what is left from the playhead at 4 to the end at 20.
  expect(clip(id)).toMatchObject({ start: 4, duration: 16 });
  const { tracks } = get().project;
  expect(tracks.filter(({ kind }) => kind === 'visual').map((track) => track.id)).toEqual([
    clip('talk').trackId,
    clip(id).trackId,
  ]);
  set({ playhead: 18 });
  // Only 2 seconds are left from 18, but this piece keeps its full length and runs past the end.
  expect(clip(store.addUiPieceClip('wave')).duration).toBe(6);
});

test('a setting that is taken away leaves nothing behind', () => {
  const id = store.addUiPieceClip('counter', { style: 'ring' });
  store.updateUiPiece(id, { style: undefined });
  // A key that holds undefined would still count as a property here, so it has to be deleted.
  expect(clip(id).ui).not.toHaveProperty('style');
});

test('a piece’s clip is called by its title', () => {
  const id = store.addUiPieceClip('toggle');
  store.updateUiPiece(id, { title: 'Wi-Fi' });
  expect(clip(id)).toMatchObject({ name: 'Wi-Fi', text: { content: 'Wi-Fi' } });
  store.updateUiPiece(id, { title: '' });
  // An empty title can't name the clip, so the kind does, while the text really becomes empty.
  expect(clip(id)).toMatchObject({ name: 'toggle', text: { content: '' } });
  store.updateUiPiece(id, { theme: 'dark' });
  expect(clip(id).ui).toMatchObject({ kind: 'toggle', title: '', theme: 'dark' });
});

test('highlighted lines stay marked when others are written, changed and deleted', () => {
  const id = store.addUiPieceClip('article', { items: 'a\nb\nc\nd', hl: [1, 3] });
  // Each call compares with the lines that the call before has left. The marks are indexes from 0
  // that skip blank lines: b and d move from 1 and 3 to 2 and 4 once a line is put before them.
  const marked = (items: string) => {
    store.updateUiPiece(id, { items });
    const lines = items.split('\n').filter(Boolean);
    return clip(id).ui!.hl!.map((line) => lines[line]);
  };
  expect(marked('new\n\na\nb\nc\nd')).toEqual(['b', 'd']);
  expect(marked('new\na\nbb\nc\nd')).toEqual(['bb', 'd']);
  // The marked line bb is gone, and its mark goes with it instead of passing to c.
  expect(marked('new\na\nc\nd')).toEqual(['d']);
});

test('countdowns and stopwatches last until they have run', () => {
  const id = store.addUiPieceClip('counter', { style: 'countdown', number: 10 });
  expect(clip(id).duration).toBeCloseTo(11.3, 1);
  store.updateUiPiece(id, { number: 30, speed: 2 });
  // 30 at double speed takes 15 seconds, and the rest is time added to the run.
  expect(clip(id).duration).toBeCloseTo(16.15, 1);
  store.updateUiPiece(id, { number: 5 });
  // A shorter countdown would need less, but the clip isn't cut back.
  expect(clip(id).duration).toBeCloseTo(16.15, 1);
  expect(clip(store.addUiPieceClip('counter')).duration).toBe(3);
});
