/** The measures of a photo frame, which all its painters use. */

import type { Borders, PhotoFrame } from '#shared/layers/photoFrame.ts';
import { randomAt } from '#shared/random.ts';

export type Context = CanvasRenderingContext2D;
export type PrintBox = { x: number; y: number; w: number; h: number };

/** Places and sizes are in the canvas's pixels. */
export type Print = {
  frame: PhotoFrame;
  /** The picture's shorter side. All sizes depend on it. */
  m: number;
  picture: PrintBox;
  /** The picture with its borders. */
  outer: PrintBox;
  borders: Borders;
};

export function withBorders({ x, y, w, h }: PrintBox, { left, right, top, bottom }: Borders): PrintBox {
  return { x: x - left, y: y - top, w: w + left + right, h: h + top + bottom };
}

const POINTS = 48;

/** Returns the outline of torn paper, whose edge reaches inwards by up to `depth`. */
export function tornEdge({ x, y, w, h }: PrintBox, depth: number): Path2D {
  const path = new Path2D();
  for (let i = 0; i < POINTS; i++) path.lineTo(x + (w * i) / POINTS, y + depth * randomAt(i, 1));
  for (let i = 0; i < POINTS; i++) path.lineTo(x + w - depth * randomAt(i, 2), y + (h * i) / POINTS);
  for (let i = 0; i < POINTS; i++) path.lineTo(x + w - (w * i) / POINTS, y + h - depth * randomAt(i, 3));
  for (let i = 0; i < POINTS; i++) path.lineTo(x + depth * randomAt(i, 4), y + h - (h * i) / POINTS);
  path.closePath();
  return path;
}
