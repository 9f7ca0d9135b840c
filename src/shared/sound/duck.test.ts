import { expect, it } from 'vitest';
import type { Keyframe } from '../motion/keyframes.ts';
import { DEFAULT_DUCK, drawnVolume, duckedVolume, duckPoints, MAX_VOLUME, mergeRanges } from './duck.ts';

const LOW = 10 ** (-12 / 20);
const clip = { start: 0, duration: 20 };

it.each([
  ['a stretch of talk', [[5, 8]], [4.75, 1, 5, LOW, 8, LOW, 8.6, 1]],
  [
    'two that are too close to come back between them',
    [
      [8.7, 10],
      [5, 8],
    ],
    [4.75, 1, 5, LOW, 10, LOW, 10.6, 1],
  ],
  ['talk right at the beginning', [[0.1, 2]], [0.1, LOW, 2, LOW, 2.6, 1]],
  ['talk across both ends', [[-3, 30]], [0, LOW, 20, LOW]],
  ['talk that ends as the clip begins', [[-3, 0]], []],
])('goes down for %s', (_, talk, line) => {
  const ranges = talk.map(([start, end]) => ({ start: start!, end: end! }));
  const points = duckPoints(ranges, clip, 1, DEFAULT_DUCK).flatMap(({ tl, v }) => [tl, v]);
  expect(points).toHaveLength(line.length);
  for (const [i, n] of line.entries()) expect(points[i]).toBeCloseTo(n, 9);
});

it('merges ranges without changing them', () => {
  const ranges = [
    { start: 4, end: 5 },
    { start: 0, end: 3 },
    { start: 1, end: 2 },
  ];
  expect(mergeRanges(ranges, 1)).toEqual([{ start: 0, end: 5 }]);
  expect(ranges[1]).toEqual({ start: 0, end: 3 });
});

const DIPS: [number, number][] = [5, 5.25, 8, 8.6, 12, 12.25, 14, 14.6].map((t, i) => [t, [1, LOW, LOW, 1][i % 4]!]);
const key = (t: number, v: number, ease: Keyframe['ease'] = 'linear'): Keyframe => ({ t, v, ease });

it.each<[string, Keyframe[]]>([
  ['none', []],
  ['a single level', [key(2, 0.5)]],
  ['a fall at the end', [key(10, 1), key(20, 0.1)]],
  ['a soft one over all of it', [key(1, 1, 'smooth'), key(20, 0.1)]],
  ['one that bends where the talk begins and ends', [key(5.25, 1), key(8, 0.4), key(13, 0.4), key(14, 1)]],
])('the line that was drawn comes back from under the ducking: %s', (_, drawn) => {
  const ducked = { volume: 0.8, duck: { ...DEFAULT_DUCK, line: DIPS } };
  const volume = duckedVolume(drawn, ducked);
  const back = drawnVolume({ keys: { volume }, duck: ducked.duck });
  expect(back.map(({ t, ease }) => [t, ease])).toEqual(drawn.map(({ t, ease }) => [t, ease]));
  for (const [i, { v }] of back.entries()) expect(v).toBeCloseTo(drawn[i]!.v, 6);
});

it('a point of the ducking that was moved by hand stays where the hand has put it', () => {
  const ducked = { volume: 1, duck: { ...DEFAULT_DUCK, line: DIPS } };
  const volume = duckedVolume([], ducked).map((point, i) => (i === 2 ? { ...point, v: LOW / 2 } : point));
  const drawn = drawnVolume({ keys: { volume }, duck: ducked.duck });
  expect(drawn.find(({ t }) => t === 8)?.v).toBeCloseTo(0.5);
  expect(drawn.length).toBeLessThan(4);
  expect(duckedVolume(drawn, ducked)).toEqual(volume.map(({ v, ...point }) => ({ ...point, v: expect.closeTo(v, 6) })));
  // Without the ducking, one that was raised far is no louder than a clip can be.
  const raised = volume.map((point, i) => (i === 2 ? { ...point, v: 2 } : point));
  const alone = duckedVolume(drawnVolume({ keys: { volume: raised }, duck: ducked.duck }), { volume: 1 });
  expect(Math.max(...alone.map(({ v }) => v))).toBe(MAX_VOLUME);
});
