/** Changing a tone curve by its points, which stay in order. */

import type { CurvePoint } from '#shared/color/grade.ts';
import { clamp01 } from '#shared/numbers.ts';

/** A press this close to a point takes it, in shares of the graph. */
const NEAR = 0.06;
/** The least horizontal distance between two points. */
const APART = 0.01;

/** The index of the point that is pressed; −1 when none is close. */
export function pointNear(points: CurvePoint[], [x, y]: CurvePoint): number {
  const distances = points.map((point) => Math.hypot(point[0] - x, point[1] - y));
  const least = Math.min(...distances);
  return least < NEAR ? distances.indexOf(least) : -1;
}

/** Adds a point and returns its index. */
export function addPoint(points: CurvePoint[], point: CurvePoint): number {
  const after = points.findIndex(([x]) => x > point[0]);
  const at = after < 0 ? points.length : after;
  points.splice(at, 0, point);
  return at;
}

/** Moves a point as far as its neighbours let it. */
export function movePoint(points: CurvePoint[], at: number, [x, y]: CurvePoint): void {
  if (!points[at]) return;
  const before = points[at - 1];
  const after = points[at + 1];
  const least = before ? before[0] + APART : 0;
  const most = after ? after[0] - APART : 1;
  points[at] = [clamp01(Math.min(most, Math.max(least, x))), y];
}

/** The first and the last point stay. */
export function canRemove(points: CurvePoint[], at: number): boolean {
  return at > 0 && at < points.length - 1;
}
