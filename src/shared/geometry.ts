/** Places and sizes in a picture, y downwards. */

export type Size = { width: number; height: number };
export type Point = { x: number; y: number };

export function shorterSide({ width, height }: Size): number {
  return Math.min(width, height);
}

/** A point turned clockwise about the origin. */
export function rotatePoint({ x, y }: Point, degrees: number): Point {
  const angle = (degrees * Math.PI) / 180;
  const cos = Math.cos(angle);
  const sin = Math.sin(angle);
  return { x: x * cos - y * sin, y: x * sin + y * cos };
}
