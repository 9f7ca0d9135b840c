import { expect, it } from 'vitest';
import { DEFAULT_DUCK, duckPoints, mergeRanges } from './duck.ts';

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
