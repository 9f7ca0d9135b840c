/** Connected regions of small mattes. */

import type { Size } from '#shared/geometry.ts';
import { INSIDE } from './coarse.ts';

/**
 * Returns the connected pixels above `least` around `start`. `isTaken` marks them, so that later calls leave them out.
 */
function regionFrom(
  values: Float32Array,
  { width, height }: Size,
  start: number,
  isTaken: Uint8Array,
  least = INSIDE,
): number[] {
  const region: number[] = [];
  const take = (at: number) => {
    if (isTaken[at] || !(values[at]! > least)) return;
    isTaken[at] = 1;
    region.push(at);
  };
  take(start);
  for (let i = 0; i < region.length; i++) {
    const at = region[i]!;
    const x = at % width;
    if (x > 0) take(at - 1);
    if (x < width - 1) take(at + 1);
    if (at >= width) take(at - width);
    if (at < width * (height - 1)) take(at + width);
  }
  return region;
}

/** Returns the connected region that overlaps most with an earlier one; empty when none does. */
export function regionLike(values: Float32Array, size: Size, earlier: number[]): number[] {
  const isTaken = new Uint8Array(values.length);
  const wasThere = new Uint8Array(values.length);
  for (const at of earlier) wasThere[at] = 1;
  let best: number[] = [];
  let most = 0;
  for (const start of earlier) {
    const region = regionFrom(values, size, start, isTaken);
    const common = region.reduce((sum, at) => sum + wasThere[at]!, 0);
    if (common <= most) continue;
    most = common;
    best = region;
  }
  return best;
}

/** Pixels above this value are still visible, as a veil. */
const VEIL = 0.05;
/** A region with a smaller share of the largest one's pixels isn't a second person. */
const PATCH = 1 / 6;

/**
 * Removes small regions that aren't people, such as a lamp. Regions that touch the lower edge stay: they may be arms.
 */
export function dropPatches(people: Float32Array, size: Size): void {
  const isTaken = new Uint8Array(people.length);
  const regions: number[][] = [];
  for (let at = 0; at < people.length; at++)
    if (!isTaken[at] && people[at]! > VEIL) regions.push(regionFrom(people, size, at, isTaken, VEIL));
  const largest = Math.max(0, ...regions.map(({ length }) => length));
  const lastRow = size.width * (size.height - 1);
  for (const region of regions) {
    if (region.length > PATCH * largest || region.some((at) => at >= lastRow)) continue;
    for (const at of region) people[at] = 0;
  }
}
