/*
 * Checks where clips end up when motion tracks place them: a video held on a face, a title that
 * follows the face, and a shaking video. The tests work from a synthetic face whose position is
 * known at each second, so they can compute where it lands in the frame and compare. Many cases
 * are repeated after a cut, since the parts must behave like the uncut clip. The tracks must be
 * loaded and the placement steps registered before the first test runs.
 */
import '#window/state/testing.ts';
import { expect, test } from 'vitest';
import { clipsAt, PLACEMENT_STEPS, placed } from '#shared/motion/clipTime.ts';
import { keyTime } from '#shared/motion/keyframes.ts';
import { type Clip, DEFAULT_TRANSFORM, type Project } from '#shared/project.ts';
import { cutSpans } from '#shared/timeline/cutting.ts';
import type { Lock } from '#shared/tracking/follow.ts';
import { pointInFrame, toPicture } from '#shared/tracking/inPicture.ts';
import { DEFAULT_LOCK } from '#shared/tracking/lock.ts';
import { asset, projectWith } from '#window/state/testing.ts';
import { loadTestTrack } from '../loaded/testTracks.ts';
import { followedSpot, locked, placeByTracks, shaken } from './placementSteps.ts';

const FACE = 'face@0.500,0.500,2.00';
const SIZE = { width: 1920, height: 1080 };
/** A face that moves from 0.5 to 0.7 of the picture's width in ten seconds. */
const WALK = Array.from({ length: 301 }, (_, i) => [i / 30, 0.5 + (0.2 * i) / 300, 0.4, 0.1, 0.2, 1]);
await loadTestTrack('/walk.json', WALK);
/** The same with a camera that shakes more and more. */
const SHAKY = WALK.map(([t = 0, x = 0, ...rest]) => [t, x + 0.003 * t * Math.sin(20 * t), ...rest]);
// The sway grows with the time, up to 0.03 of the picture's width near the end. So the two halves
// of a cut clip would need different zooms if each were judged alone.
await loadTestTrack('/shaky.json', SHAKY);
// Registers the steps only while the list is empty, so that they aren't applied twice.
if (!PLACEMENT_STEPS.length) placeByTracks();

function showing(clip: Partial<Clip>, path = '/walk.json'): { project: Project; clip: Clip } {
  const project = projectWith([{ id: 'film', start: 0, duration: 10, assetId: 'film', ...clip }]);
  project.assets.film = asset({ id: 'film', tracks: { [FACE]: { path, start: 0, end: 10 } } });
  return { project, clip: project.clips.film! };
}

/**
 * Returns a function that gives the placement of the locked video at `t` and the point of the
 * frame where the face then lies. The face is computed from the formula of the walk, not read from
 * the track: at 5 s it is at 0.5 + 0.02 * 5 = 0.6.
 */
function holding(lock: Partial<Lock>, transform = DEFAULT_TRANSFORM) {
  const { project, clip } = showing({ lock: { ...DEFAULT_LOCK, track: FACE, ...lock }, transform });
  return (t: number) => {
    const place = locked(project, clip, transform, t);
    return { place, face: pointInFrame({ x: 0.5 + 0.02 * t, y: 0.4 }, SIZE, place) };
  };
}

/**
 * Since `uniform` is false, the width is scaled by `scaleW` and the height by `scale`.
 */
const TURNED = { ...DEFAULT_TRANSFORM, x: 50, scale: 1.5, uniform: false, scaleW: 3, rotation: 20, flipH: true };

test.each([
  ['as it lies', DEFAULT_TRANSFORM],
  ['turned, mirrored and stretched', TURNED],
])('a locked face stays at the place of its clip, %s', (_, transform) => {
  const at = holding({ mode: 'centre' }, transform);
  for (const t of [1, 5, 9]) {
    const { place, face } = at(t);
    expect(face.x).toBeCloseTo(transform.x);
    expect(face.y).toBeCloseTo(transform.y);
    // One zoom must serve the whole clip, otherwise the picture would pulse while the face moves.
    expect(place.scale).toBe(at(0).place.scale);
    // At 10 s the face is at 0.7, only 0.3 of the width from the right edge. To centre it and
    // still fill the frame, the picture must be 0.5 / 0.3 = 1 / 0.6 times as large, and 1% is
    // added.
    expect(place.scale).toBeGreaterThanOrEqual(1.01 / 0.6 - 1e-6);
  }
});

test('a locked face stays where it was when it was picked', () => {
  const at = holding({ mode: 'steady', fill: false });
  // This is where the face is at 2 s without a lock: 0.54 of the width is 0.04 right of the
  // centre, and 0.4 of the height is 0.1 * 1080 = 108 pixels above it.
  for (const t of [2, 8]) expect(at(t).face).toMatchObject({ x: expect.closeTo(0.04 * 1920), y: expect.closeTo(-108) });
  expect(at(2).place.scale).toBe(1);
});

test('a locked picture still fills the frame when the user has moved it', () => {
  const at = holding({ mode: 'centre' }, { ...DEFAULT_TRANSFORM, x: 300, y: -100 });
  for (const t of [0, 5, 10]) {
    const { place } = at(t);
    // A picture that is `scale` times as wide as the frame sticks out by half of the excess on
    // each side. It can move that far before an edge shows.
    expect(Math.abs(place.x)).toBeLessThanOrEqual((1920 * (place.scale - 1)) / 2);
    expect(Math.abs(place.y)).toBeLessThanOrEqual((1080 * (place.scale - 1)) / 2);
  }
});

test('while its track is loading, a locked clip stays at its own place', () => {
  const { project, clip } = showing({ lock: { ...DEFAULT_LOCK, track: FACE } }, '/later.json');
  // The very same object comes back, not an equal copy.
  expect(locked(project, clip, DEFAULT_TRANSFORM, 1)).toBe(DEFAULT_TRANSFORM);
});

/** A title that is tied to the face, 100 pixels beside it. */
const TITLE = {
  id: 'title',
  start: 0,
  kind: 'text',
  assetId: undefined,
  trackId: 'front',
  duration: 40,
  transform: { ...DEFAULT_TRANSFORM, x: 100 },
  follow: { clipId: 'film', track: FACE, size: false, ref: 0, pending: false },
} satisfies Partial<Clip>;

function titled(film: Partial<Clip>): Project {
  const { project } = showing(film);
  project.clips.title = projectWith([TITLE]).clips.title!;
  return project;
}

/** The distance of the title from the face in the frame. */
function beside(project: Project, t: number) {
  // The video is looked up by time, because after a cut another part of it can be showing at `t`.
  const film = clipsAt(project.clips, t).find(({ kind }) => kind === 'video')!;
  const s = keyTime(film, t);
  const face = pointInFrame({ x: 0.5 + 0.02 * s, y: 0.4 }, SIZE, placed(project, film, t));
  const title = placed(project, project.clips.title!, t);
  return { x: title.x - face.x, y: title.y - face.y };
}

/**
 * Cuts only the video, so the title has to go on following across the gap. The clips are copied
 * first because cutSpans changes the project it gets. With equal `start` and `end`, the video is
 * split and nothing is removed.
 */
function cutAt(project: Project, start: number, end: number): Project {
  const cut = { ...project, clips: { ...project.clips } };
  cutSpans(cut, ({ kind }) => (kind === 'video' ? [{ start, end }] : []));
  return cut;
}

const key = (t: number, v: number) => ({ t, v, ease: 'linear' as const });
const lock = { ...DEFAULT_LOCK, track: FACE };

const MOVING: [string, Partial<Clip>][] = [
  ['zooms in by keyframes', { keys: { scale: [key(0, 1), key(4, 1.4)], x: [key(0, 0), key(4, -300)] } }],
  ['is held on the face', { lock }],
  ['is steadied', { lock: { ...lock, mode: 'smooth' } }],
  ['shakes', { motion: { shake: { amount: 40, speed: 1, rotate: 5, zoom: 10 } } }],
  ['slides in', { anim: { in: { id: 'slideRight', duration: 3 } } }],
];

test.each(MOVING)('a title stays beside its face while the video %s, also once that is cut', (_, film) => {
  const project = titled(film);
  const cut = cutAt(project, 5, 6);
  // The first two times lie within the entrance of 3 seconds, 4 is the last keyframe, and 8 comes
  // after the removed second.
  for (const t of [0.5, 2, 4, 8]) {
    for (const shown of [project, cut]) {
      expect(beside(shown, t)).toEqual({ x: expect.closeTo(100), y: expect.closeTo(0) });
    }
  }
  // The video ends at 10 s but the title lasts 40, so the title keeps the last spot instead of
  // jumping back.
  const end = followedSpot(project, project.clips.title!, 10);
  expect(followedSpot(project, project.clips.title!, 30)).toEqual(end);
});

test('two clips that follow each other use the place that the other has without following', () => {
  const project = titled({ follow: { ...TITLE.follow, clipId: 'title' } });
  // The title becomes a video of the same asset, so that it has a face which the other clip can
  // follow in turn. Each must use the other's own place, or the lookup would never end.
  project.clips.title = { ...project.clips.title!, kind: 'video', assetId: 'film' };
  for (const id of ['film', 'title']) expect(placed(project, project.clips[id]!, 2).x).toBeGreaterThan(100);
});

test.each(['centre', 'steady', 'smooth'] as const)(
  'a cut leaves a shot that is held as large as it was: %s',
  (mode) => {
    const { project, clip } = showing({ lock: { ...lock, mode } }, '/shaky.json');
    const scaleAt = (shown: Project, t: number) => placed(shown, clipsAt(shown.clips, t)[0]!, t).scale;
    const whole = scaleAt(project, 1);
    expect(whole).toBeGreaterThan(1.02);
    const split = cutAt(project, 5, 5);
    // Makes sure that the times after 5 s really reach another clip than the original.
    expect(clipsAt(split.clips, 7)[0]).not.toBe(clip);
    for (const t of [1, 4, 5, 9]) expect(scaleAt(split, t)).toBe(whole);
    // Removed parts aren't visible, so the remaining ones can need less zoom.
    const cut = cutAt(project, 5, 7);
    // The zoom may differ from that of the uncut clip here, but both remaining parts must agree on
    // it.
    expect(scaleAt(cut, 8)).toBe(scaleAt(cut, 1));
  },
);

test('converts a point of the frame to a point of the picture', () => {
  const { project, clip } = showing({ transform: TURNED });
  const point = pointInFrame({ x: 0.3, y: 0.9 }, SIZE, TURNED);
  expect(toPicture(project, clip, point.x, point.y, 5)).toEqual({
    x: expect.closeTo(0.3),
    y: expect.closeTo(0.9),
    width: expect.closeTo(3 * 1920),
    height: expect.closeTo(1.5 * 1080),
  });
});

test('each clip has its own shake, which is always the same', () => {
  const shake = { amount: 12, speed: 2, rotate: 3, zoom: 10 };
  const { project, clip } = showing({ motion: { shake } });
  const at = (id: string) => shaken(project, { ...clip, id }, DEFAULT_TRANSFORM, 3.3);
  expect(at('a')).toEqual(at('a'));
  expect(at('a').x).not.toBe(at('b').x);
  // The part of the id before `~` must not change the shake, so a clip moves the same inside a
  // nest.
  expect(at('nest~a')).toEqual(at('a'));
  expect(Math.abs(at('a').x)).toBeLessThanOrEqual(12);
  expect(shaken(project, showing({ motion: {} }).clip, DEFAULT_TRANSFORM, 1)).toBe(DEFAULT_TRANSFORM);

  // It continues over two cuts.
  const { x, y, scale, rotation } = shaken(project, clip, DEFAULT_TRANSFORM, 3.3);
  const cut = { ...project, clips: { ...project.clips } };
  for (const t of [2, 3]) cutSpans(cut, () => [{ start: t, end: t }]);
  // This part was cut twice: first at 2 s, then at 3 s. Its shake must still be timed from the
  // start of the uncut clip.
  const last = Object.values(cut.clips).find(({ start }) => start === 3)!;
  expect(shaken(cut, last, DEFAULT_TRANSFORM, 3.3)).toMatchObject({
    x: expect.closeTo(x),
    y: expect.closeTo(y),
    scale: expect.closeTo(scale),
    rotation: expect.closeTo(rotation),
  });
});
