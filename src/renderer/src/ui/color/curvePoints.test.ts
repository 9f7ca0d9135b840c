/*
 * Checks picking, adding, moving and removing curve points on one shared set, two of whose points
 * are just 0.005 apart. Tests that change the points work on a copy.
 */
import { expect, test } from 'vitest';
import type { CurvePoint } from '#shared/color/grade.ts';
import { addPoint, canRemove, movePoint, pointNear } from './curvePoints.ts';

const POINTS: CurvePoint[] = [
  [0, 0],
  [0.5, 0.5],
  [0.505, 0.9],
  [1, 1],
];

test('a press takes the nearest point that is close, or adds one in its place', () => {
  // The point at 0.5 is 0.05 away here and 0.07 in the next line, on either side of the limit of
  // 0.06.
  expect(pointNear(POINTS, [0.5, 0.55])).toBe(1);
  expect(pointNear(POINTS, [0.5, 0.57])).toBe(-1);
  const points = POINTS.slice();
  expect([addPoint(points, [0.502, 0.7]), addPoint(points, [1, 0.5])]).toEqual([2, 5]);
  expect(points.map(([x]) => x)).toEqual([0, 0.5, 0.502, 0.505, 1, 1]);
});

test.each<[at: number, to: CurvePoint, put: CurvePoint]>([
  [0, [0.9, 0.3], [0.49, 0.3]],
  [3, [0.2, 0.8], [0.515, 0.8]],
  [2, [0.9, 0.4], [0.9, 0.4]],
  [2, [0.1, 0.4], [0.51, 0.4]],
])('point %i goes as far as its neighbours let it', (at, to, put) => {
  // Moving keeps 0.01 to each neighbour, so point 0 stops at 0.5 − 0.01 = 0.49.
  const points = POINTS.slice();
  movePoint(points, at, to);
  expect(points).toEqual(POINTS.with(at, put.map((share) => expect.closeTo(share, 9)) as CurvePoint));
});

test('only points between the ends can go', () => {
  expect([-1, 0, 1, 2, 3].filter((at) => canRemove(POINTS, at))).toEqual([1, 2]);
});
