/*
 * Checks how the corners of a pinned surface are found: corrections by hand are blended over time,
 * added to a tracked row and carried into the frame by the placement of the footage. Two small
 * tracks, one with corners and one without, are loaded before the tests run.
 */
import '#window/state/testing.ts';
import { expect, test } from 'vitest';
import { type Clip, newClip, type Project } from '#shared/project.ts';
import { cornersFrom } from '#shared/tracking/inPicture.ts';
import { asset, projectWith } from '#window/state/testing.ts';
import { loadTestTrack } from '../loaded/testTracks.ts';
import { fixAt, pinCorners, quadWeights } from './pins.ts';

const two = (value: number) => Array(8).fill(value);

// A correction grows during the second before it and then stays. At 4.5, half way from 4 to 5,
// 0.02 gives 0.01. At 3, half way between 0.01 and 0.03, the result is 0.02.
test.each([
  ['none', [], 3, 0],
  ['one, long before it', [{ t: 5, d: two(0.02) }], 4, 0],
  ['one, half a second before it', [{ t: 5, d: two(0.02) }], 4.5, 0.01],
  ['one, after it', [{ t: 5, d: two(0.02) }], 9, 0.02],
  [
    'two that aren’t in order, between them',
    [
      { t: 4, d: two(0.03) },
      { t: 2, d: two(0.01) },
    ],
    3,
    0.02,
  ],
])('corrections of corners come and go smoothly: %s', (_, fixes, t, value) => {
  for (const got of fixAt(fixes, t)) expect(got).toBeCloseTo(value);
});

test('nearer corners have a smaller perspective divisor', () => {
  const quad = (...points: [number, number][]) => cornersFrom((i) => ({ x: points[i]![0], y: points[i]![1] }));
  expect(quadWeights(quad([0, 0], [4, 0], [4, 2], [0, 2]))).toEqual([0.5, 0.5, 0.5, 0.5]);
  // The lower side is twice as wide, so it is nearer.
  const [a, b, c, d] = quadWeights(quad([-1, 0], [1, 0], [2, 3], [-2, 3]));
  // The diagonals cross at (0, 1), and the lower corners are twice as far from there as the upper
  // ones. That gives 2 / (1 + 2) above and 1 / (1 + 2) below.
  for (const far of [a, b]) expect(far).toBeCloseTo(2 / 3);
  for (const near of [c, d]) expect(near).toBeCloseTo(1 / 3);
  // The first and third corner coincide, so one diagonal has no length and the area is 0. Equal
  // divisors avoid dividing by it.
  expect(quadWeights(quad([0, 0], [1, 0], [0, 0], [1, 0]))).toEqual([1, 1, 1, 1]);
});

const QUAD = 'quad@0.250,0.250,0.750,0.250,0.750,0.750,0.250,0.750,0.00';
/**
 * Five values, then x and y of four corners. With the time in front, a row has the 14 numbers that
 * pinCorners needs.
 */
const ROW = [0.5, 0.5, 0.5, 0.5, 1, 0.25, 0.25, 0.75, 0.25, 0.75, 0.75, 0.25, 0.75];
await loadTestTrack('/quad.json', [
  [0, ...ROW],
  [10, ...ROW],
]);
await loadTestTrack('/box.json', [[0, ...ROW.slice(0, 5)]]);

function pinned(film: Partial<Clip>, path: string): { project: Project; clip: Clip } {
  const project = projectWith([{ id: 'film', start: 0, duration: 10, assetId: 'film', ...film }]);
  project.assets.film = asset({ id: 'film', tracks: { [QUAD]: { path, start: 0, end: 10 } } });
  const pin = { footage: 'film', track: QUAD, fixes: [] };
  return { project, clip: newClip({ kind: 'image', name: '', trackId: '', start: 0, duration: 5, pin }) };
}

test('the surface moves with its footage, also by keyframes', () => {
  const scale = [
    { t: 0, v: 1, ease: 'linear' as const },
    { t: 10, v: 3, ease: 'linear' as const },
  ];
  const { project, clip } = pinned({ keys: { scale } }, '/quad.json');
  expect(pinCorners(project, clip, 0)?.[0]).toEqual({ x: -480, y: -270 });
  // At 5 s the scale is 2, so the corner at 0.75 lies 0.25 * 1920 * 2 = 960 pixels right of the
  // centre.
  expect(pinCorners(project, clip, 5)?.[2]).toEqual({ x: 960, y: 540 });
});

test('after a cut, the surface moves with the visible part of the clip', () => {
  const { project, clip } = pinned({ trackId: 'v', duration: 4 }, '/quad.json');
  const piece = { ...project.clips.film!, id: 'piece', start: 4, transform: { ...clip.transform, scale: 2 } };
  const cut = { ...project, clips: { ...project.clips, piece } };
  // The pin still names the first clip, but at 4 s the piece with the double scale is showing, so
  // -480 becomes -960.
  expect([3, 4].map((t) => pinCorners(cut, clip, t)?.[0].x)).toEqual([-480, -960]);
});

test('a clip is not pinned if the track has no corners', () => {
  const { project, clip } = pinned({}, '/box.json');
  expect(pinCorners(project, clip, 0)).toBeNull();
});
