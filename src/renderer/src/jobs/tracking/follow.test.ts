/*
 * Checks that a title, mask or colour shape doesn't jump at the playhead when it is tied to a
 * tracked subject or let go. A typical case opens a film with a title over it, ties one of them,
 * hands in a ready-made track through `finish`, and compares places before and after. All cases
 * share the one store, so a fresh project is opened before each, and the helpers read the store
 * anew at every call.
 */
import '#window/state/testing.ts';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { defaultGrade, newColorLayer } from '#shared/color/grade.ts';
import { newMask } from '#shared/layers/mask.ts';
import { PLACEMENT_STEPS, placed } from '#shared/motion/clipTime.ts';
import { type Clip, DEFAULT_TRANSFORM, type Project } from '#shared/project.ts';
import { loadTestTrack } from '#window/engine/loaded/testTracks.ts';
import { maskAt, shapeAt } from '#window/engine/masks/trackedMasks.ts';
import { placeByTracks } from '#window/engine/tracking/placementSteps.ts';
import { get, set } from '#window/state/core.ts';
import { beginGesture, endGesture } from '#window/state/history.ts';
import { asset, projectWith } from '#window/state/testing.ts';
import { followBox, followFace, placeFollowers, placeNewFollowers, setFollowSize, unfollow } from './follow.ts';
import { followMask, followShape, setShapeFollowSize, unfollowMask, unfollowShape } from './followShape.ts';

const PATH = '/cache/face.json';
/** A face that crosses the picture and comes nearer: over ten seconds from left to right, and to twice its size. */
const WALK = Array.from({ length: 301 }, (_, i) => {
  // At the usual playhead of 4 seconds the share is 0.4: the face is at 0.46 across and 0.42 down,
  // and 0.28 high.
  const share = i / 300;
  return [i / 30, 0.3 + 0.4 * share, 0.5 - 0.2 * share, 0.1 + 0.1 * share, 0.2 + 0.2 * share, 1];
});

// With the track loaded up front, `placeFollowers` finds it at once and settles links within the
// same call.
await loadTestTrack(PATH, WALK);
// The list of steps is shared module state, so the steps are put in only while it is empty.
if (!PLACEMENT_STEPS.length) placeByTracks();

/** Puts the track that a link asks for on the media item, as a finished job does. */
function finish(track: string | undefined, path = PATH): void {
  // Replaces all assets by the film with this one track. The key has to be the exact name in the
  // link, as `readyTrack` looks the file up by it.
  const { project } = get();
  const film = { ...project.assets.film!, tracks: { [track!]: { path, start: 0, end: 10 } } };
  set({ project: { ...project, assets: { film } } });
  placeFollowers();
}

const key = (t: number, v: number) => ({ t, v, ease: 'linear' as const });

/**
 * Opens ten seconds of film with a title over all of it; the arguments override fields of either
 * clip.
 */
function open(title: Partial<Clip>, film: Partial<Clip> = {}): void {
  const project = projectWith([
    { id: 'film', start: 0, duration: 10, assetId: 'film', ...film },
    { id: 'title', start: 0, duration: 10, kind: 'text', trackId: 'front', ...title },
  ]);
  // The title names a track `front`, which has to exist: it is a copy of the first one, put before
  // it.
  project.tracks.unshift({ ...project.tracks[0]!, id: 'front' });
  set({ project: { ...project, assets: { film: asset({ id: 'film' }) } }, past: [], playhead: 4, gesture: null });
}

const title = () => get().project.clips.title!;
const shown = (t = get().playhead) => placed(get().project, title(), t);

beforeEach(() => open({}));

describe('a clip that follows a face', () => {
  test.each<[string, Partial<Clip>]>([
    ['lies anywhere', { transform: { ...DEFAULT_TRANSFORM, x: 120, y: -40, scale: 0.5 } }],
    ['moves by keyframes', { keys: { x: [key(0, 0), key(5, 200)], scale: [key(0, 1), key(8, 2)] } }],
    ['has its anchor elsewhere', { transform: { ...DEFAULT_TRANSFORM, x: 30, ax: 200, ay: 10, rotation: 30 } }],
    ['has a width of its own', { transform: { ...DEFAULT_TRANSFORM, uniform: false, scaleW: 2 } }],
    ['is just coming in', { start: 3.9, anim: { in: { id: 'pop', duration: 1 } } }],
  ])('keeps its place to the pixel when it %s', (_, own) => {
    open(own);
    const before = shown();
    // The limit `by` is in pixels and differs per step, since some steps round and others only
    // calculate.
    const stays = (by: number) => {
      const now = shown();
      for (const field of ['x', 'y'] as const) expect(Math.abs(now[field] - before[field])).toBeLessThan(by);
      expect(now.scale).toBeCloseTo(before.scale);
      expect(now.scaleW ?? 0).toBeCloseTo(before.scaleW ?? 0);
    };
    // While the link is pending it must not move the clip at all.
    expect(followFace('title')).toBeNull();
    stays(1e-9);
    finish(title().follow?.track);
    expect(title().follow?.pending).toBe(false);
    // The place is now an offset from the face, so subtracting and adding back leaves only
    // floating-point noise.
    stays(1e-6);
    // Switching this on takes the face's present height as the reference, so the growth at the
    // playhead is 1.
    setFollowSize('title', true);
    stays(1e-6);
    setFollowSize('title', false);
    stays(1e-6);
    unfollow('title');
    expect(title().follow).toBeNull();
    // Letting go rounds x and y, keyframes included, to whole pixels.
    stays(1);
  });

  test('goes where the face goes, and grows with it when asked', () => {
    followFace('title');
    finish(title().follow?.track);
    // The picture is as wide as the frame, and the face crosses 0.4 of it.
    expect(shown(10).x - shown(0).x).toBeCloseTo(0.4 * 1920);
    // A new link has `size` off, so the face doubling in height changes nothing yet.
    expect(shown(10).scale).toBe(1);
    setFollowSize('title', true);
    // The face goes from 0.2 to 0.4 of the height, so the ratio is 2 whatever height is the
    // reference.
    expect(shown(10).scale / shown(0).scale).toBeCloseTo(2);
  });

  test('keeps what it has grown to when it is let go, by its keyframes too', () => {
    open({ keys: { x: [key(0, 0), key(4, 100)] }, transform: { ...DEFAULT_TRANSFORM, uniform: false, scaleW: 3 } });
    followFace('title');
    finish(title().follow?.track);
    setFollowSize('title', true);
    // Size was switched on at 4 seconds, with the face 0.28 high; at 9 it is 0.38, so the title
    // has grown about 1.36 times when it is let go.
    set({ playhead: 9 });
    const before = shown();
    unfollow('title');
    const after = shown();
    // `scale` and `scaleW` are multiplied by the same factor, which keeps their ratio of 3.
    expect(after.scaleW! / after.scale).toBeCloseTo(3);
    expect(after.scale).toBeCloseTo(before.scale);
    expect(Math.abs(after.x - before.x)).toBeLessThan(1);
  });

  test('finds the face on screen: in footage that is zoomed, and sped up unevenly', () => {
    const zoom = { scale: [key(0, 2)] };
    const ramp = [
      { x: 0, v: 0.2 },
      { x: 1, v: 1.8 },
    ];
    open({ transform: { ...DEFAULT_TRANSFORM, x: 240 } }, { keys: zoom, ramp });
    followFace('title');
    // The name of the track holds the picked spot and footage second after the `@`.
    const [x, , t] = title().follow!.track.split('@')[1]!.split(',').map(Number);
    // The title is 240 of 1920 pixels right of the middle, or 0.125; the zoom of 2 halves that in
    // the footage, to 0.0625.
    expect(x).toBeCloseTo(0.5625, 3);
    // The ramp starts slowly, so far less than 4 seconds of footage has passed at the playhead.
    expect(t).toBeLessThan(3);
    const before = shown();
    finish(title().follow?.track);
    expect(Math.abs(shown().x - before.x)).toBeLessThan(1);
  });

  test('is settled only when the drag that moves it has ended', () => {
    followFace('title');
    const { track } = title().follow!;
    beginGesture();
    finish(track);
    expect(title().follow?.pending).toBe(true);
    endGesture();
    // Nothing watches the project here, so the call that follows a gesture is made by hand.
    placeFollowers();
    expect(title().follow?.pending).toBe(false);
  });

  test('is settled before a film that is asked for right after the job', async () => {
    vi.stubGlobal('fetch', async () => Response.json({ samples: WALK }));
    followFace('title');
    finish(title().follow?.track, '/cache/new.json');
    // This path isn't loaded yet: `finish` only starts the loading, and the link has to wait.
    expect(title().follow?.pending).toBe(true);
    await placeNewFollowers();
    expect(title().follow?.pending).toBe(false);
    vi.unstubAllGlobals();
  });

  test('is settled in a sequence that isn’t open too', () => {
    followFace('title');
    const { track } = title().follow!;
    const { project } = get();
    const { width, height, fps, tracks, clips } = project;
    const inner = { id: 'inner', name: '', width, height, fps, tracks, clips };
    // The clips move into the inner sequence and the open one is left empty, so the link can only
    // be settled by going through `sequences`.
    set({ project: { ...project, clips: {}, sequences: { inner } } satisfies Project });
    finish(track);
    expect(get().project.sequences.inner!.clips.title!.follow?.pending).toBe(false);
  });

  test('needs a video under it', () => {
    set({ playhead: 20, drawingBox: 'title' });
    const box = { x: 0, y: 0, w: 10, h: 2000 };
    // The entries are evaluated in order, so `drawingBox` is read after `followBox` has cleared
    // it.
    expect([followFace('title'), followBox('title', box), get().drawingBox]).toEqual([
      'no-footage',
      'no-footage',
      null,
    ]);
    set({ playhead: 4, drawingBox: 'title' });
    expect([followBox('title', box), get().drawingBox]).toEqual([null, null]);
    // The box is 10 pixels wide and 2000 high; its name shows the width raised to 0.020 and the
    // height held to 1.000.
    expect(title().follow?.track).toBe('box@0.500,0.500,0.020,1.000,4.00');
  });
});

test('a mask keeps its place when it is tied to what is inside it, and when it is let go', () => {
  // The keyframes put the mask at 0.1 at 4 seconds. Following removes them, so later only the face
  // moves it.
  const mask = { ...newMask('m', 'ellipse', 16 / 9), x: 0.1, keys: { x: [key(0, 0), key(8, 0.2)] } };
  open({}, { masks: [mask] });
  const now = () => {
    const { film } = get().project.clips;
    return maskAt(get().project, film!, film!.masks![0]!, get().playhead);
  };
  const before = now();
  followMask('film', 'm', 'inside');
  finish(now().follow?.track);
  expect(now()).toMatchObject({ x: expect.closeTo(before.x), w: expect.closeTo(before.w) });
  set({ playhead: 8 });
  // Masks grow with their subject from the start: the face is 0.36 high at 8 seconds and was 0.28
  // when picked.
  expect(now().w / before.w).toBeCloseTo(0.36 / 0.28);
  const grown = now();
  unfollowMask('film', 'm');
  expect(now()).toMatchObject({ follow: null, x: expect.closeTo(grown.x), w: expect.closeTo(grown.w) });
});

test('a node’s shape does the same, and whether it grows changes nothing at the playhead', () => {
  const layer = newColorLayer('node', '');
  // The type has to be set, as `followShape` refuses a shape of type `none`.
  layer.mask.shape = { ...layer.mask.shape, type: 'ellipse', x: 0.1, y: 0, w: 0.3, h: 0.3 };
  open({}, { color: { ...defaultGrade(), layers: [layer] } });
  const now = () => {
    const { film } = get().project.clips;
    return shapeAt(get().project, film!, film!.color!.layers![0]!.mask.shape, get().playhead);
  };
  const before = now();
  followShape('film', 'node', 'face');
  finish(now().follow?.track);
  const stays = () => expect(now()).toMatchObject({ x: expect.closeTo(before.x), h: expect.closeTo(before.h) });
  stays();
  setShapeFollowSize('film', 'node', false);
  stays();
  setShapeFollowSize('film', 'node', true);
  stays();
  unfollowShape('film', 'node');
  stays();
  expect(now().follow).toBeNull();
});
