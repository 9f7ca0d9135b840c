/**
 * Converts frames to "yuv420p" on the processor, with the same numbers as ffmpeg: first the luma of all pixels, then
 * the blue and the red chroma, which every four pixels share. BT.709 in video range, the top row first. With a GPU,
 * `gl/passes/nv12.ts` does this.
 */

import { clamp } from '#shared/numbers.ts';
import type { TargetBox } from '../gl/Gpu.ts';

/** In pixels, both even. */
type PixelSize = Pick<TargetBox, 'w' | 'h'>;

/** Black in video range. */
export const BLACK = { luma: 16, chroma: 128 };
const WHITE_LUMA = 235;

export function fillBlack(yuv: Uint8Array, { w, h }: PixelSize): void {
  yuv.fill(BLACK.luma, 0, w * h);
  yuv.fill(BLACK.chroma, w * h);
}

/**
 * Copies decoded footage, and clamps its luma to the video range. Cameras go beyond that, but drawn frames don't:
 * without it, the picture would get brighter when a title over it stops moving and the frame is no longer drawn.
 */
export function copyInVideoRange(from: Uint8Array, { w, h }: PixelSize, to: Uint8Array): void {
  to.set(from);
  for (let i = 0; i < w * h; i++) {
    const luma = from[i]!;
    if (luma > WHITE_LUMA) to[i] = WHITE_LUMA;
    else if (luma < BLACK.luma) to[i] = BLACK.luma;
  }
}

/** `pixels` are RGBA over black, the bottom row first. */
export function toYuv(pixels: Uint8Array, { w, h }: PixelSize, yuv: Uint8Array): void {
  const from = new Uint32Array(pixels.buffer);
  const half = w / 2;
  const readRow = (row: number, chroma: Int16Array) => {
    const start = w * (h - 1 - row);
    convertRow(from.subarray(start, start + w), yuv.subarray(w * row, w * row + w), chroma);
  };
  downsampleRows(w, h, readRow, (row, pairs) => {
    const blue = w * h + half * row;
    const red = blue + (w * h) / 4;
    downsampleRow(pairs, 0, BLACK.chroma, yuv.subarray(blue, blue + half));
    downsampleRow(pairs, half, BLACK.chroma, yuv.subarray(red, red + half));
  });
}

/** Returns alpha at half the width and height: every four pixels share one value, as they do with chroma. */
export function sharedAlpha(pixels: Uint8Array, { w, h }: PixelSize): Uint8Array<ArrayBuffer> {
  const alpha = new Uint8Array((w * h) / 4);
  const half = w / 2;
  const readRow = (row: number, values: Int16Array) => {
    for (let i = 0, at = 4 * w * (h - 1 - row) + 3; i < half; i++, at += 8)
      values[i] = (pixels[at]! + pixels[at + 4]!) << 5;
  };
  downsampleRows(half, h, readRow, (row, pairs) =>
    downsampleRow(pairs, 0, 0, alpha.subarray(half * row, half * row + half)),
  );
  return alpha;
}

type Pair = readonly [Int16Array, Int16Array];

/**
 * Halves the number of rows. `read` fills each row once. `write` gets the eight rows around every two rows, as pairs
 * that lie one above and one below their middle, the nearest first.
 */
function downsampleRows(
  length: number,
  h: number,
  read: (row: number, values: Int16Array) => void,
  write: (row: number, pairs: Pair[]) => void,
): void {
  const rows = Array.from({ length: 8 }, () => new Int16Array(length));
  const rowAt = (row: number) => rows[clamp(row, 0, h - 1) % 8]!;
  for (let row = 0, next = 0; row < h; row += 2) {
    for (; next < Math.min(h, row + 5); next++) read(next, rowAt(next));
    write(
      row / 2,
      [0, 1, 2, 3].map((away) => [rowAt(row - away), rowAt(row + 1 + away)] as const),
    );
  }
}

/**
 * Writes the luma of each pixel and the chroma of every two: first all blue values, then all red ones, in 2^-6 from
 * grey.
 */
function convertRow(pixels: Uint32Array, luma: Uint8Array, chroma: Int16Array): void {
  const half = pixels.length / 2;
  for (let i = 0, at = 0; i < half; i++, at += 2) {
    const left = pixels[at]!;
    const right = pixels[at + 1]!;
    const a = lumaOf(left);
    const b = lumaOf(right);
    luma[at] = (a + 0x108000) >> 16;
    luma[at + 1] = (b + 0x108000) >> 16;
    const both = (a + b) >> 8;
    const red = (left & 255) + (right & 255);
    const blue = ((left >>> 16) & 255) + ((right >>> 16) & 255);
    chroma[i] = (992779 * blue - 4515 * both) >> 16;
    chroma[half + i] = (1169798 * red - 5321 * both) >> 16;
  }
}

/** In 2^-16 from black. */
function lumaOf(pixel: number): number {
  return 11966 * (pixel & 255) + 40254 * ((pixel >>> 8) & 255) + 4064 * ((pixel >>> 16) & 255);
}

/** Mixes eight rows into one, with the weights of a cubic filter: those of the outer rows are negative. */
function downsampleRow(pairs: Pair[], start: number, zero: number, half: Uint8Array): void {
  const [[a, b], [c, d], [e, f], [g, h]] = pairs as [Pair, Pair, Pair, Pair];
  const rounded = (zero << 20) + 0x80000;
  for (let i = 0, at = start; i < half.length; i++, at++) {
    const near = 7142 * (a[at]! + b[at]!) + 1971 * (c[at]! + d[at]!);
    const far = 691 * (e[at]! + f[at]!) + 230 * (g[at]! + h[at]!);
    const value = (near - far + rounded) >> 20;
    half[i] = Math.min(255, Math.max(0, value));
  }
}
