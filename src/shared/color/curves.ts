/** Tone curves: smooth lines through their points, and the strip of samples that the shader reads. */

import { clamp01 } from '../numbers.ts';
import type { CurvePoint, Grade } from './grade.ts';

export const CURVE_SAMPLES = 1024;

/**
 * `n` evenly spaced values of the curve through the points (monotone cubic, after Fritsch and Carlson):
 * it never overshoots its points.
 */
export function sampleCurve(points: CurvePoint[], n: number): Float32Array {
  const values = new Float32Array(n);
  if (points.length < 2) return values.map((_, i) => i / (n - 1));

  const sorted = points.toSorted((a, b) => a[0] - b[0]);
  const slopes = sorted.slice(1).map(([x, y], i) => (y - sorted[i]![1]) / stepWidth(sorted[i]![0], x));
  const tangents = monotoneTangents(slopes);
  const [firstX, firstY] = sorted[0]!;
  const [lastX, lastY] = sorted.at(-1)!;

  let at = 0;
  for (let i = 0; i < n; i++) {
    const x = i / (n - 1);
    if (x <= firstX) values[i] = clamp01(firstY);
    else if (x >= lastX) values[i] = clamp01(lastY);
    else {
      while (x > sorted[at + 1]![0]) at++;
      const [x0, y0] = sorted[at]!;
      const [x1, y1] = sorted[at + 1]!;
      const width = stepWidth(x0, x1);
      const t = (x - x0) / width;
      const t2 = t * t;
      const t3 = t2 * t;
      values[i] = clamp01(
        (2 * t3 - 3 * t2 + 1) * y0 +
          (t3 - 2 * t2 + t) * width * tangents[at]! +
          (3 * t2 - 2 * t3) * y1 +
          (t3 - t2) * width * tangents[at + 1]!,
      );
    }
  }
  return values;
}

/** Two points can stand at the same place. */
function stepWidth(x0: number, x1: number): number {
  return Math.max(1e-6, x1 - x0);
}

function monotoneTangents(slopes: number[]): number[] {
  const last = slopes.length - 1;
  const tangents = [slopes[0]!, ...slopes.slice(1).map((slope, i) => meanSlope(slopes[i]!, slope)), slopes[last]!];
  slopes.forEach((slope, i) => {
    if (slope === 0) {
      tangents[i] = 0;
      tangents[i + 1] = 0;
      return;
    }
    const steepness = Math.hypot(tangents[i]! / slope, tangents[i + 1]! / slope);
    if (steepness <= 3) return;
    tangents[i]! *= 3 / steepness;
    tangents[i + 1]! *= 3 / steepness;
  });
  return tangents;
}

function meanSlope(before: number, after: number): number {
  return before * after <= 0 ? 0 : (before + after) / 2;
}

/** One texel a sample: the red, green and blue curves, and the master curve as alpha. */
export function curveTexture(grade: Partial<Grade>): Float32Array {
  const strip = new Float32Array(CURVE_SAMPLES * 4);
  for (const [channel, key] of (['r', 'g', 'b', 'master'] as const).entries()) {
    sampleCurve(grade.curves?.[key] ?? [], CURVE_SAMPLES).forEach((value, i) => {
      strip[i * 4 + channel] = value;
    });
  }
  return strip;
}
