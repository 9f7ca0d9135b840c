/**
 * Affine transforms as lists [a, b, c, d, e, f], as in a canvas. They are much faster than the browser's `DOMMatrix`.
 */

export type Affine = readonly [a: number, b: number, c: number, d: number, e: number, f: number];

export const IDENTITY: Affine = [1, 0, 0, 1, 0, 0];

/** Returns the transform that applies `second` first, and then the first argument. */
export function multiply([a, b, c, d, e, f]: Affine, second: Affine): Affine {
  const [ka, kb, kc, kd, ke, kf] = second;
  return [a * ka + c * kb, b * ka + d * kb, a * kc + c * kd, b * kc + d * kd, a * ke + c * kf + e, b * ke + d * kf + f];
}

export function inverse([a, b, c, d, e, f]: Affine): Affine {
  const size = a * d - b * c;
  return [d / size, -b / size, -c / size, a / size, (c * f - d * e) / size, (b * e - a * f) / size];
}

export function transformPoint([a, b, c, d, e, f]: Affine, x: number, y: number): [x: number, y: number] {
  return [a * x + c * y + e, b * x + d * y + f];
}
