/**
 * Frames as encoders take them, made on the processor with the numbers of ffmpeg: the brightness of all pixels, then how
 * blue and then how red they are, which every four pixels share. BT.709 in video range, the top row first.
 */

import { clamp } from '#shared/numbers.ts';
import type { TargetBox } from '../gl/Gpu.ts';

/** In pixels, both even. */
type PixelSize = Pick<TargetBox, 'w' | 'h'>;

/** What black is in them. */
export const BLACK = { brightness: 16, color: 128 };
const WHITE = 235;

export function fillBlack(yuv: Uint8Array, { w, h }: PixelSize): void {
  yuv.fill(BLACK.brightness, 0, w * h);
  yuv.fill(BLACK.color, w * h);
}

/**
 * Copies footage as it was decoded. Cameras go beyond black and white, which no drawn frame has: the picture would become
 * brighter where a title above it stops moving.
 */
export function copyInVideoRange(from: Uint8Array, { w, h }: PixelSize, to: Uint8Array): void {
  to.set(from);
  for (let i = 0; i < w * h; i++) {
    const brightness = from[i]!;
    if (brightness > WHITE) to[i] = WHITE;
    else if (brightness < BLACK.brightness) to[i] = BLACK.brightness;
  }
}

/** `pixels` are RGBA, the bottom row first, and lie over black. */
export function toYuv(pixels: Uint8Array, { w, h }: PixelSize, yuv: Uint8Array): void {
  const from = new Uint32Array(pixels.buffer);
  const half = w / 2;
  const readRow = (row: number, colors: Int16Array) => {
    const start = w * (h - 1 - row);
    convertRow(from.subarray(start, start + w), yuv.subarray(w * row, w * row + w), colors);
  };
  halveRows(w, h, readRow, (row, pairs) => {
    const blue = w * h + half * row;
    const red = blue + (w * h) / 4;
    halveChroma(pairs, 0, BLACK.color, yuv.subarray(blue, blue + half));
    halveChroma(pairs, half, BLACK.color, yuv.subarray(red, red + half));
  });
}

/** The alpha that every four pixels share. */
export function sharedAlpha(pixels: Uint8Array, { w, h }: PixelSize): Uint8Array<ArrayBuffer> {
  const alpha = new Uint8Array((w * h) / 4);
  const half = w / 2;
  const readRow = (row: number, values: Int16Array) => {
    for (let i = 0, at = 4 * w * (h - 1 - row) + 3; i < half; i++, at += 8)
      values[i] = (pixels[at]! + pixels[at + 4]!) << 5;
  };
  halveRows(half, h, readRow, (row, pairs) => halveChroma(pairs, 0, 0, alpha.subarray(half * row, half * row + half)));
  return alpha;
}

type Pair = readonly [Int16Array, Int16Array];

/** Brings the eight rows near every two rows, in pairs from the middle outwards. */
function halveRows(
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

/** `colors` are the means of every two pixels, in 2^-6 from black: first how blue they all are, then how red. */
function convertRow(pixels: Uint32Array, brightness: Uint8Array, colors: Int16Array): void {
  const half = pixels.length / 2;
  for (let i = 0, at = 0; i < half; i++, at += 2) {
    const left = pixels[at]!;
    const right = pixels[at + 1]!;
    const a = lumaOf(left);
    const b = lumaOf(right);
    brightness[at] = (a + 0x108000) >> 16;
    brightness[at + 1] = (b + 0x108000) >> 16;
    const both = (a + b) >> 8;
    const red = (left & 255) + (right & 255);
    const blue = ((left >>> 16) & 255) + ((right >>> 16) & 255);
    colors[i] = (992779 * blue - 4515 * both) >> 16;
    colors[half + i] = (1169798 * red - 5321 * both) >> 16;
  }
}

/** In 2^-16 from black. */
function lumaOf(pixel: number): number {
  return 11966 * (pixel & 255) + 40254 * ((pixel >>> 8) & 255) + 4064 * ((pixel >>> 16) & 255);
}

/** Makes one row of eight by a cubic curve, which goes below 0 far out. */
function halveChroma(pairs: Pair[], start: number, zero: number, half: Uint8Array): void {
  const [[a, b], [c, d], [e, f], [g, h]] = pairs as [Pair, Pair, Pair, Pair];
  const rounded = (zero << 20) + 0x80000;
  for (let i = 0, at = start; i < half.length; i++, at++) {
    const near = 7142 * (a[at]! + b[at]!) + 1971 * (c[at]! + d[at]!);
    const far = 691 * (e[at]! + f[at]!) + 230 * (g[at]! + h[at]!);
    const value = (near - far + rounded) >> 20;
    half[i] = Math.min(255, Math.max(0, value));
  }
}
