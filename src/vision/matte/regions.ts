/** Parts of small mattes that hang together. */

import type { Size } from '#shared/geometry.ts';
import { INSIDE } from './coarse.ts';

/** The pixels that hang together with one of them, as ones; `isTaken` keeps those of earlier calls out. */
function regionFrom(values: Float32Array, { width, height }: Size, start: number, isTaken: Uint8Array): number[] {
  const region: number[] = [];
  const take = (at: number) => {
    if (isTaken[at] || !(values[at]! > INSIDE)) return;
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

/** Of all that hangs together, what has most in common with an earlier region; empty when nothing has. */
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
