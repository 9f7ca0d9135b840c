/*
 * Checks how tracks and shake change the place of a clip, with one made-up face that walks across
 * a ten-second film. The helpers build a one-clip project around that track and call the placement
 * steps directly; places are in project pixels from the middle of the frame. The track has to be
 * loaded before the tests run, since a lock without its track leaves the clip alone.
 */
import '#window/state/testing.ts';
import { expect, test } from 'vitest';
import { piece } from '#shared/motion/ramp.ts';
import { type Clip, DEFAULT_TRANSFORM, type Project } from '#shared/project.ts';
import { cutOut } from '#shared/timeline/cutting.ts';
import type { Lock } from '#shared/tracking/follow.ts';
import { pointInFrame, toPicture } from '#shared/tracking/inPicture.ts';
import { DEFAULT_LOCK } from '#shared/tracking/lock.ts';
import { asset, projectWith } from '#window/state/testing.ts';
import { haveTrack } from '../loaded/testTracks.ts';
import { locked, shaken, trackedSpot } from './steps.ts';

/**
 * The last number is the second of the pick, 2, whose place a steady lock holds.
 */
const FACE = 'face@0.500,0.500,2.00';
const SIZE = { width: 1920, height: 1080 };
/** It walks from 0.5 to 0.7 of the picture's width in ten seconds. */
const WALK = Array.from({ length: 301 }, (_, i) => [i / 30, 0.5 + (0.2 * i) / 300, 0.4, 0.1, 0.2, 1]);
await haveTrack('/walk.json', WALK);

function showing(clip: Partial<Clip>, path = '/walk.json'): { project: Project; clip: Clip } {
  const project = projectWith([{ id: 'film', start: 0, duration: 10, assetId: 'film', ...clip }]);
  project.assets.film = asset({ id: 'film', tracks: { [FACE]: { path, start: 0, end: 10 } } });
  return { project, clip: project.clips.film! };
}

/**
 * The face is placed by the formula of the walk, not read from the track, so the lock is checked
 * against an independent value.
 */
function holding(lock: Partial<Lock>, transform = DEFAULT_TRANSFORM) {
  const { project, clip } = showing({ lock: { ...DEFAULT_LOCK, track: FACE, ...lock }, transform });
  return (t: number) => {
    const place = locked(project, clip, transform, t);
    return { place, face: pointInFrame({ x: 0.5 + 0.02 * t, y: 0.4 }, SIZE, place) };
  };
}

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
    // One zoom serves the whole clip; otherwise the picture would swell and shrink as the face
    // walks.
    expect(place.scale).toBe(at(0).place.scale);
    // At 10 s the face is at 0.7, so centring it leaves 0.3 of the picture to cover half the
    // frame: 0.5 / 0.3 = 1 / 0.6, and 1% on top.
    expect(place.scale).toBeGreaterThanOrEqual(1.01 / 0.6 - 1e-6);
  }
});

test('a face held steady stays where it was when it was picked', () => {
  const at = holding({ mode: 'steady', fill: false });
  // At second 2 the face is at 0.54 across and 0.4 down: 0.04 × 1920 = 76.8 right of the middle,
  // 0.1 × 1080 = 108 above it.
  for (const t of [2, 8]) expect(at(t).face).toMatchObject({ x: expect.closeTo(0.04 * 1920), y: expect.closeTo(-108) });
  expect(at(2).place.scale).toBe(1);
});

test('until its track is there, a locked clip lies where it is put', () => {
  const { project, clip } = showing({ lock: { ...DEFAULT_LOCK, track: FACE } }, '/later.json');
  expect(locked(project, clip, DEFAULT_TRANSFORM, 1)).toBe(DEFAULT_TRANSFORM);
});

test('a follower goes on over a cut, and rests after the footage has ended', () => {
  const { project, clip } = showing({});
  // The second part needs an id of its own, because the clips are keyed by id below.
  const parts = [piece(clip, 0, 4), { ...piece(clip, 4, 10), id: 'rest' }];
  const cut = { ...project, clips: Object.fromEntries(parts.map((part) => [part.id, part])) };
  for (const t of [1, 8, 30]) {
    const whole = trackedSpot(project, clip, FACE, t);
    if (t < 10) expect(trackedSpot(cut, parts[0]!, FACE, t)).toEqual(whole);
    // At 30 s the time is held at the clip's end, 10 s, so x rests at 0.2 × 1920 = 384.
    expect(whole?.x).toBeCloseTo(0.02 * Math.min(t, 10) * 1920);
    expect(whole?.height).toBeCloseTo(216);
  }
});

test('a point of the frame is found in the picture that is shown there', () => {
  const { project, clip } = showing({ transform: TURNED });
  const point = pointInFrame({ x: 0.3, y: 0.9 }, SIZE, TURNED);
  expect(toPicture(project, clip, point.x, point.y, 5)).toEqual({
    x: expect.closeTo(0.3),
    y: expect.closeTo(0.9),
    width: expect.closeTo(3 * 1920),
    height: expect.closeTo(1.5 * 1080),
  });
});

test('a clip’s shake is its own, and the same each time', () => {
  const shake = { amount: 12, speed: 2, rotate: 3, zoom: 10 };
  const { project, clip } = showing({ motion: { shake } });
  const at = (id: string) => shaken(project, { ...clip, id }, DEFAULT_TRANSFORM, 3.3);
  expect(at('a')).toEqual(at('a'));
  expect(at('a').x).not.toBe(at('b').x);
  // The part of an id before "~" doesn't change the shake.
  expect(at('nest~a')).toEqual(at('a'));
  expect(Math.abs(at('a').x)).toBeLessThanOrEqual(12);
  expect(shaken(project, showing({ motion: {} }).clip, DEFAULT_TRANSFORM, 1)).toBe(DEFAULT_TRANSFORM);

  // Cut twice, it goes on.
  const { x, y, scale, rotation } = shaken(project, clip, DEFAULT_TRANSFORM, 3.3);
  // `cutOut` changes the project that it gets, so the clips are copied first.
  const cut = { ...project, clips: { ...project.clips } };
  // An empty range splits the clip without removing any time.
  for (const t of [2, 3]) cutOut(cut, () => [{ start: t, end: t }]);
  const last = Object.values(cut.clips).find(({ start }) => start === 3)!;
  // The shake's time is still 3.3 × 2 = 6.6; counted from the last cut it would be 0.6.
  expect(shaken(cut, last, DEFAULT_TRANSFORM, 3.3)).toMatchObject({
    x: expect.closeTo(x),
    y: expect.closeTo(y),
    scale: expect.closeTo(scale),
    rotation: expect.closeTo(rotation),
  });
});
