/** What the details of a photo frame are painted by. */

import type { Borders, PhotoFrame } from '#shared/layers/photoFrame.ts';
import { hash } from '#shared/random.ts';

export type Context = CanvasRenderingContext2D;
export type Box = { x: number; y: number; w: number; h: number };

/** Places and sizes are in the canvas's pixels. */
export type Print = {
  frame: PhotoFrame;
  /** The picture's shorter side, by which everything is sized. */
  m: number;
  picture: Box;
  /** The picture with its borders. */
  outer: Box;
  borders: Borders;
};

export function grown({ x, y, w, h }: Box, { left, right, top, bottom }: Borders): Box {
  return { x: x - left, y: y - top, w: w + left + right, h: h + top + bottom };
}

const POINTS = 48;

/** The edge of torn paper, which reaches inwards by up to `depth`. */
export function tornEdge({ x, y, w, h }: Box, depth: number): Path2D {
  const path = new Path2D();
  for (let i = 0; i < POINTS; i++) path.lineTo(x + (w * i) / POINTS, y + depth * hash(i, 1));
  for (let i = 0; i < POINTS; i++) path.lineTo(x + w - depth * hash(i, 2), y + (h * i) / POINTS);
  for (let i = 0; i < POINTS; i++) path.lineTo(x + w - (w * i) / POINTS, y + h - depth * hash(i, 3));
  for (let i = 0; i < POINTS; i++) path.lineTo(x + depth * hash(i, 4), y + h - (h * i) / POINTS);
  path.closePath();
  return path;
}
