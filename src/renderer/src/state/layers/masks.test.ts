/*
 * Runs the mask actions on the store and reads the results back from its state. Every test starts
 * from the same two clips, and two small getters read the film's masks and the owner of the
 * handles afresh after each step. Keyframe times count in the clip's source, so a playhead
 * position has to be converted with the film's start and offset before it is compared.
 */
import { beforeEach, expect, test } from 'vitest';
import * as store from '../store.ts';
import { asset, projectWith } from '../testing.ts';

const { get, set } = store;

beforeEach(() => {
  const project = projectWith([
    { id: 'film', start: 1, duration: 4, offset: 2, assetId: 'wide' },
    { id: 'sound', start: 6, duration: 1, kind: 'audio' },
  ]);
  project.assets.wide = asset({ id: 'wide', width: 1920, height: 1080 });
  // Playing is on so that the first test can see it being stopped.
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null, playhead: 2, playing: true });
});

const masks = () => get().project.clips.film?.masks ?? [];
const edited = () => get().maskEdit?.maskId;

test('a new mask is round on the picture and gets the handles, and none comes where none can be', () => {
  set({ maskDraw: 'film', colorLayerId: 'node' });
  const id = store.addMask('film', 'ellipse');
  // Half the height, and 0.5 / (1920 / 1080) = 0.28125 of the width, so that both sides are
  // equally long in pixels.
  expect(masks()).toMatchObject([{ id, w: 0.28125, h: 0.5 }]);
  expect(get()).toMatchObject({ maskEdit: { maskId: id }, maskDraw: null, colorLayerId: null, playing: false });
  const tiny = [0, 0.001, 0.002].map((x): [number, number] => [x, 0]);
  const none = [
    store.addMask('film', 'path'),
    store.addMask('sound', 'ellipse'),
    store.addMask('gone', 'ellipse'),
    store.addPathMask('film', tiny),
  ];
  // Refused calls return before any edit, so the handles stay put and the history holds only the
  // first mask.
  expect([none, edited(), get().past.length]).toEqual([[null, null, null, null], id, 1]);
  const corners: [number, number][] = [
    [0.25, 0.25],
    [0.5, 0.25],
    [0.5, 0.75],
  ];
  expect(store.addPathMask('film', corners)).toBe(edited());
  expect(masks()[1]).toMatchObject({ kind: 'path', w: 0.25, h: 0.5 });
});

test('the diamond keys what is shown, changes then key the playhead, and the last keyframe leaves its value', () => {
  const id = store.addMask('film', 'rect')!;
  const times = () =>
    Object.fromEntries(
      Object.entries(masks()[0]!.keys ?? {}).map(([prop, keys]) => [prop, keys.map(({ t, v }) => [t, v])]),
    );
  store.toggleMaskKey('film', id, ['x', 'y']);
  set({ playhead: 3 });
  store.updateMask('film', id, { x: 0.2, expand: 0.5, points: [] });
  expect(masks()[0]).toMatchObject({ x: 0, expand: 0.5, points: [] });
  // Playhead 2 is source time 2 + (2 - 1) = 3, and playhead 3 is 4. x has keyframes, so 0.2
  // becomes one and the mask's own x stays 0; expand has none and is written to the mask itself.
  expect(times()).toEqual({
    x: [
      [3, 0],
      [4, 0.2],
    ],
    y: [[3, 0]],
  });

  // Only x has one here: it goes, and the others stay as they are.
  store.toggleMaskKey('film', id, ['x', 'y', 'w']);
  expect(times()).toEqual({ x: [[3, 0]], y: [[3, 0]] });
  set({ playhead: 2 });
  store.updateMask('film', id, { x: 0.3 });
  store.toggleMaskKey('film', id, ['x', 'y']);
  // Removing a property's only keyframe also writes the shown value to the mask; otherwise x would
  // fall back from 0.3 to 0.
  expect(masks()[0]).toMatchObject({ x: 0.3, y: 0 });
  expect(masks()[0]).not.toHaveProperty('keys');
});

test('the handles go to the last mask that is left', () => {
  const [a, b, c] = (['rect', 'star', 'heart'] as const).map((kind) => store.addMask('film', kind)!);
  // The handles are on c, the mask added last, so they don't move when b goes.
  store.removeMask('film', b!);
  expect(edited()).toBe(c);
  store.removeMask('film', c!);
  expect(edited()).toBe(a);
  store.removeMask('film', a!);
  expect(get().maskEdit).toBeNull();
  expect(get().project.clips.film).not.toHaveProperty('masks');
});
