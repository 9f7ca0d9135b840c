/**
 * The perspective of flat surfaces, as a 3 × 3 matrix by rows: it takes a place on the surface to its place in the
 * picture.
 */

import type { PixelPoint } from './points.ts';

type Row = [number, number, number];

export type Homography = [...Row, ...Row, ...Row];

/** Solves linear equations by elimination. */
export function solveEquations(equations: number[][], results: number[]): number[] {
  const rows = equations.map((row, i) => [...row, results[i]!]);
  const count = rows.length;
  for (let i = 0; i < count; i++) {
    const largest = rows.reduce(
      (best, row, r) => (r > i && Math.abs(row[i]!) > Math.abs(rows[best]![i]!) ? r : best),
      i,
    );
    [rows[i], rows[largest]] = [rows[largest]!, rows[i]!];
    for (let r = 0; r < count; r++) {
      if (r === i) continue;
      const share = rows[r]![i]! / rows[i]![i]!;
      for (let c = i; c <= count; c++) rows[r]![c]! -= share * rows[i]![c]!;
    }
  }
  return rows.map((row, i) => row[count]! / row[i]!);
}

/** The corners of the surface's own square, in the order in which they are marked. */
const CORNERS: PixelPoint[] = [
  [-1, -1],
  [1, -1],
  [1, 1],
  [-1, 1],
];

/** Returns the matrix that takes the square's corners to these four places. */
export function viewOf(corners: PixelPoint[]): Homography {
  const equations = CORNERS.flatMap(([x, y], i) => {
    const [u, v] = corners[i]!;
    return [
      [x, y, 1, 0, 0, 0, -u * x, -u * y],
      [0, 0, 0, x, y, 1, -v * x, -v * y],
    ];
  });
  const [a = 1, b = 0, c = 0, d = 0, e = 1, f = 0, g = 0, h = 0] = solveEquations(equations, corners.flat());
  return [a, b, c, d, e, f, g, h, 1];
}

export function cornersOf([a, b, c, d, e, f, g, h, i]: Homography): PixelPoint[] {
  return CORNERS.map(([x, y]) => {
    const depth = g * x + h * y + i;
    return [(a * x + b * y + c) / depth, (d * x + e * y + f) / depth];
  });
}

/** Multiplies two views: `inner` is applied first. */
export function combineViews(outer: Homography, inner: Homography): Homography {
  const [a, b, c, d, e, f, g, h, i] = outer;
  const [j, k, l, m, n, o, p, q, r] = inner;
  return [
    ...([a * j + b * m + c * p, a * k + b * n + c * q, a * l + b * o + c * r] as const),
    ...([d * j + e * m + f * p, d * k + e * n + f * q, d * l + e * o + f * r] as const),
    ...([g * j + h * m + i * p, g * k + h * n + i * q, g * l + h * o + i * r] as const),
  ];
}

export function invertView([a, b, c, d, e, f, g, h, i]: Homography): Homography {
  return [
    ...([e * i - f * h, c * h - b * i, b * f - c * e] as const),
    ...([f * g - d * i, a * i - c * g, c * d - a * f] as const),
    ...([d * h - e * g, b * g - a * h, a * e - b * d] as const),
  ];
}
