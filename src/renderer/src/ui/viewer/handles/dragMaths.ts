/** How a clip's transform changes when the clip, or a corner of its box, is dragged. */

import type { Point } from '#shared/geometry.ts';
import { transformValue } from '#shared/motion/keyframes.ts';
import type { Transform } from '#shared/project.ts';
import type { PictureBox } from '../geometry.ts';

const SMALLEST_SCALE = 0.02;

/** One coordinate of a clip dragged `by` project pixels. Closer than `magnet` to the frame's middle, it goes there. */
export function dragCoordinate(from: number, by: number, magnet: number): number {
  const to = from + by;
  if (Math.abs(to) < magnet) return 0;
  return by === 0 ? from : Math.round(to);
}

/** The transform's scale made `by` times as large; a width of its own keeps its share. */
export function scaleTransform(from: Transform, by: number): Partial<Transform> {
  const scale = tidyScale(from.scale * by);
  if (from.uniform !== false) return { scale };
  return { scale, scaleW: tidyScale((transformValue(from, 'scaleW') * scale) / from.scale) };
}

function tidyScale(scale: number): number {
  return Math.max(SMALLEST_SCALE, Math.round(scale * 1000) / 1000);
}

/** A press this close to the anchor point has no direction in which to scale around it. */
const TOO_CLOSE = 12;

/** The point around which a drag that begins at `press` scales. */
export function scalingCentre(press: Point, anchor: Point, box: PictureBox): Point {
  return distance(press, anchor) > TOO_CLOSE ? anchor : box;
}

export function distance(a: Point, b: Point): number {
  return Math.hypot(a.x - b.x, a.y - b.y);
}

/** The fields of a change that differ from what is shown: writing the others would key them where they stand. */
export function changedFields(shown: Transform, change: Partial<Transform>): Partial<Transform> {
  const fields = Object.keys(change) as (keyof Transform)[];
  return Object.fromEntries(
    fields.filter((field) => change[field] !== shown[field]).map((field) => [field, change[field]]),
  );
}
