/** Pictures without colour at several sizes: small ones to find large movements, the large one for exact places. */

import type { Size } from '#shared/geometry.ts';

/** Each is half as large as the one before; the first is the picture itself. */
export type Pyramid = (Size & { pixels: Uint8Array })[];

const LEVELS = 4;

export function pyramidOf(pixels: Uint8Array, { width, height }: Size): Pyramid {
  const levels = [{ pixels, width, height }];
  while (levels.length < LEVELS) levels.push(halfSize(levels.at(-1)!));
  return levels;
}

function halfSize({ pixels, width, height }: Pyramid[number]): Pyramid[number] {
  const half = { pixels: new Uint8Array((width >> 1) * (height >> 1)), width: width >> 1, height: height >> 1 };
  let at = 0;
  for (let y = 0; y < half.height; y++) {
    let above = 2 * y * width;
    for (let x = 0; x < half.width; x++, above += 2) {
      const below = above + width;
      half.pixels[at++] = (pixels[above]! + pixels[above + 1]! + pixels[below]! + pixels[below + 1]! + 2) >> 2;
    }
  }
  return half;
}

/** The luma of an RGB picture. */
export function toLuma(pixels: Uint8Array): Uint8Array {
  const grey = new Uint8Array(pixels.length / 3);
  for (let i = 0, at = 0; i < grey.length; i++, at += 3) {
    grey[i] = (54 * pixels[at]! + 183 * pixels[at + 1]! + 19 * pixels[at + 2]!) >> 8;
  }
  return grey;
}

/** Where a place in the picture lies on a level of its pyramid. */
export function onLevel(place: number, level: number): number {
  return (place + 0.5) / 2 ** level - 0.5;
}

/**
 * Reads a square of pixels around a place between pixels (bilinear). Outside of the picture, its edge is repeated.
 */
export function readSquare({ pixels, width, height }: Pyramid[number], x: number, y: number, out: Float32Array): void {
  const side = Math.sqrt(out.length);
  const reach = (side - 1) / 2;
  const left = Math.floor(x) - reach;
  const top = Math.floor(y) - reach;
  const [u, v] = [x - Math.floor(x), y - Math.floor(y)];
  const [a, b, c, d] = [(1 - u) * (1 - v), u * (1 - v), (1 - u) * v, u * v];
  let i = 0;
  if (left >= 0 && top >= 0 && left + side < width && top + side < height) {
    for (let row = 0; row < side; row++) {
      let at = (top + row) * width + left;
      for (let column = 0; column < side; column++, at++) {
        out[i++] = a * pixels[at]! + b * pixels[at + 1]! + c * pixels[at + width]! + d * pixels[at + width + 1]!;
      }
    }
    return;
  }
  const inside = (place: number, length: number) => Math.min(length - 1, Math.max(0, place));
  for (let row = 0; row < side; row++) {
    const above = inside(top + row, height) * width;
    const below = inside(top + row + 1, height) * width;
    for (let column = 0; column < side; column++) {
      const near = inside(left + column, width);
      const far = inside(left + column + 1, width);
      out[i++] =
        a * pixels[above + near]! + b * pixels[above + far]! + c * pixels[below + near]! + d * pixels[below + far]!;
    }
  }
}
