/** Finds points of one frame in another, and the common movement of many points. */

import { createBoxBlur, createPlane } from '../matte/planes.ts';
import { onLevel, type Pyramid, readSquare } from './pyramid.ts';

/** Pixels on each side of a point that are compared with it. */
const REACH = 7;
const SIDE = 2 * REACH + 1;
const COUNT = SIDE * SIDE;

const patchWithRim = new Float32Array((SIDE + 2) ** 2);
const patchBefore = new Float32Array(COUNT);
const patchAfter = new Float32Array(COUNT);
const slopeX = new Float32Array(COUNT);
const slopeY = new Float32Array(COUNT);

/** How much the luma around a point has to change in every direction for its place to be certain. */
const LEAST_SLOPE = 0.3;
const MOST_STEPS = 10;
/** A smaller step, in pixels of its level, is the last. */
const LAST_STEP = 0.01;

export type PixelPoint = readonly [x: number, y: number];

/** Finds a point of one frame in another, near a guess; null when the picture is too even there. */
export function followPoint(
  from: Pyramid,
  to: Pyramid,
  [x, y]: PixelPoint,
  guess: PixelPoint = [x, y],
): PixelPoint | null {
  let [dx, dy] = [guess[0] - x, guess[1] - y];
  for (let level = from.length - 1; level >= 0; level--) {
    const scale = 2 ** level;
    const [cx, cy] = [onLevel(x, level), onLevel(y, level)];

    readSquare(from[level]!, cx, cy, patchWithRim);
    let [xx, xy, yy] = [0, 0, 0];
    for (let i = 0, row = 1; row <= SIDE; row++) {
      for (let at = row * (SIDE + 2) + 1, end = at + SIDE; at < end; at++, i++) {
        const sx = (patchWithRim[at + 1]! - patchWithRim[at - 1]!) / 2;
        const sy = (patchWithRim[at + SIDE + 2]! - patchWithRim[at - SIDE - 2]!) / 2;
        patchBefore[i] = patchWithRim[at]!;
        slopeX[i] = sx;
        slopeY[i] = sy;
        xx += sx * sx;
        xy += sx * sy;
        yy += sy * sy;
      }
    }

    const certain = (xx + yy - Math.hypot(xx - yy, 2 * xy)) / 2 / COUNT;
    if (certain < LEAST_SLOPE) {
      if (level > 0) continue;
      return null;
    }

    const whole = xx * yy - xy * xy;
    for (let step = 0; step < MOST_STEPS; step++) {
      readSquare(to[level]!, cx + dx / scale, cy + dy / scale, patchAfter);
      let [ex, ey] = [0, 0];
      for (let i = 0; i < COUNT; i++) {
        const change = patchBefore[i]! - patchAfter[i]!;
        ex += slopeX[i]! * change;
        ey += slopeY[i]! * change;
      }
      const mx = (yy * ex - xy * ey) / whole;
      const my = (xx * ey - xy * ex) / whole;
      dx += mx * scale;
      dy += my * scale;
      if (Math.abs(mx) + Math.abs(my) < LAST_STEP) break;
    }
  }

  const { width, height } = to[0]!;
  const [toX, toY] = [x + dx, y + dy];
  return toX >= 0 && toY >= 0 && toX < width && toY < height ? [toX, toY] : null;
}

export type Match = { from: PixelPoint; to: PixelPoint };

/** Each square of so many pixels a side gets one point. */
const SQUARE = 40;

/**
 * Finds points all over a picture that are easy to follow, one in each square: corners of things, and not their edges,
 * along which a point could be anywhere.
 */
export function clearestPoints({ pixels, width, height }: Pyramid[number]): PixelPoint[] {
  const size = { width, height };
  const [xx, xy, yy] = [createPlane(size), createPlane(size), createPlane(size)];
  for (let y = 1; y < height - 1; y++) {
    for (let at = y * width + 1, end = at + width - 2; at < end; at++) {
      const across = pixels[at + 1]! - pixels[at - 1]!;
      const down = pixels[at + width]! - pixels[at - width]!;
      xx[at] = across * across;
      xy[at] = across * down;
      yy[at] = down * down;
    }
  }
  const smooth = createBoxBlur(size, REACH);
  for (const slopes of [xx, xy, yy]) smooth(slopes, slopes);

  const columns = Math.ceil(width / SQUARE);
  const most = new Float32Array(columns * Math.ceil(height / SQUARE));
  const clearest = new Int32Array(most.length);
  for (let y = REACH; y < height - REACH; y++) {
    for (let x = REACH; x < width - REACH; x++) {
      const at = y * width + x;
      const clarity = xx[at]! + yy[at]! - Math.hypot(xx[at]! - yy[at]!, 2 * xy[at]!);
      const square = Math.floor(y / SQUARE) * columns + Math.floor(x / SQUARE);
      if (clarity <= most[square]!) continue;
      most[square] = clarity;
      clearest[square] = at;
    }
  }
  return Array.from(
    clearest.filter((at) => at > 0),
    (at) => [at % width, Math.floor(at / width)],
  );
}

/** Finds points of one frame in another, near where `guess` takes them. The results count from the picture's middle. */
export function matchesBetween(from: Pyramid, to: Pyramid, points: PixelPoint[], guess = STILL): Match[] {
  const { width, height } = from[0]!;
  const fromMiddle = ([x, y]: PixelPoint): PixelPoint => [x - width / 2, y - height / 2];
  return points.flatMap((point) => {
    const place = fromMiddle(point);
    const [x, y] = applyMotion(guess, place);
    const found = followPoint(from, to, point, [x + width / 2, y + height / 2]);
    return found ? [{ from: place, to: fromMiddle(found) }] : [];
  });
}

/** Turns and scales a point around the origin, and then moves it. */
export type PictureMotion = { a: number; b: number; dx: number; dy: number };

export const STILL: PictureMotion = { a: 1, b: 0, dx: 0, dy: 0 };

export function applyMotion({ a, b, dx, dy }: PictureMotion, [x, y]: PixelPoint): PixelPoint {
  return [a * x - b * y + dx, b * x + a * y + dy];
}

/** The movement that fits all points best (least squares). */
function motionOf(matches: Match[]): PictureMotion {
  const mean = (end: 'from' | 'to', axis: 0 | 1) =>
    matches.reduce((sum, match) => sum + match[end][axis], 0) / matches.length;
  const [fromX, fromY, toX, toY] = [mean('from', 0), mean('from', 1), mean('to', 0), mean('to', 1)];
  let [along, across, square] = [0, 0, 0];
  for (const { from, to } of matches) {
    const [x, y, u, v] = [from[0] - fromX, from[1] - fromY, to[0] - toX, to[1] - toY];
    along += x * u + y * v;
    across += x * v - y * u;
    square += x * x + y * y;
  }
  const [a, b] = square > 0 ? [along / square, across / square] : [1, 0];
  return { a, b, dx: toX - a * fromX + b * fromY, dy: toY - b * fromX - a * fromY };
}

/** The distance between a point's new place and where the movement would take it. */
function missOf({ a, b, dx, dy }: PictureMotion, { from: [x, y], to: [u, v] }: Match): number {
  return Math.hypot(a * x - b * y + dx - u, b * x + a * y + dy - v);
}

/**
 * Each point is paired with those this share of the list further on. Each pair is tried as a first guess of the
 * movement.
 */
const PARTNERS = [0.29, 0.5, 0.71];

/**
 * Returns the movement that most points agree on, within `tolerance` in pixels, and how many do. Points on things that
 * move by themselves are ignored.
 */
export function commonMotion(matches: Match[], tolerance: number): { motion: PictureMotion; count: number } | null {
  let best: PictureMotion | null = null;
  let most = 2;
  for (const partner of PARTNERS) {
    const step = Math.round(partner * matches.length);
    for (let i = 0; i < matches.length; i++) {
      const motion = motionOf([matches[i]!, matches[(i + step) % matches.length]!]);
      let agreeing = 0;
      for (const match of matches) if (missOf(motion, match) < tolerance) agreeing++;
      if (agreeing <= most) continue;
      most = agreeing;
      best = motion;
    }
  }
  const first = best;
  if (!first) return null;
  return {
    motion: motionOf(matches.filter((match) => missOf(first, match) < tolerance)),
    count: most,
  };
}
