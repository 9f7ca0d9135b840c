/** Follows whatever is inside a box. */

import type { Size } from '#shared/geometry.ts';
import {
  applyMotion,
  commonMotion,
  followPoint,
  type Match,
  type PictureMotion,
  type PixelPoint,
  STILL,
} from './points.ts';
import { type Pyramid, pyramidOf } from './pyramid.ts';
import { findBestMatch, type MarkedBox, type Sight } from './search.ts';
import type { Tracker } from './tracker.ts';

/** Points on each side of the box's grid, which leaves out its rim. */
const GRID = 8;
const INNER = 0.9;

/** How far a point may come back from where it started when it is followed there and back, in pixels. */
const RETURN = 0.7;
/** How far a point may lie from where the others go. Faces and hands bend. */
const BEND = 1.5;
/** Of all points, those that have to agree. */
const LEAST_SHARE = 0.25;
/** A reference that shows the subject larger or smaller by more is no longer compared. */
const MOST_GROWTH = 1.15;

/** What was lost is searched for in the whole picture after so many frames. */
const LOOK_AGAIN = 6;

export function createBoxTracker({ width, height }: Size, marked: MarkedBox): Tracker {
  /** What others are compared with: kept as long as it will do, so that small errors don't add up. */
  let reference: Sight | null = null;
  let last: Sight | null = null;
  /** From the reference on. */
  let motion = STILL;
  let unseen = 0;

  return (pixels) => {
    const picture = pyramidOf(pixels, { width, height });
    const row = (seen: number) => {
      const { x, y, w, h } = last!.box;
      return [x / width, y / height, w / width, h / height, seen];
    };
    if (!reference || !last) {
      const box = { x: marked.x * width, y: marked.y * height, w: marked.w * width, h: marked.h * height };
      reference = { picture, box };
      last = reference;
      return row(1);
    }
    let found = motionSince(reference, picture, motion);
    if (!found && last !== reference) {
      reference = last;
      found = motionSince(reference, picture, STILL);
    }
    if (!found && ++unseen % LOOK_AGAIN === 0) {
      const [x, y] = findBestMatch(reference, picture);
      found = motionSince(reference, picture, { a: 1, b: 0, dx: x - reference.box.x, dy: y - reference.box.y });
    }
    if (!found) return row(0);
    unseen = 0;
    motion = found;
    last = { picture, box: movedBox(reference.box, motion) };
    return row(1);
  };
}

function movedBox({ x, y, w, h }: MarkedBox, motion: PictureMotion): MarkedBox {
  const [toX, toY] = applyMotion(motion, [x, y]);
  const growth = Math.hypot(motion.a, motion.b);
  return { x: toX, y: toY, w: w * growth, h: h * growth };
}

/** How what is in the box has moved since, near a guess; null where it can't be told. */
export function motionSince({ picture, box }: Sight, next: Pyramid, guess: PictureMotion): PictureMotion | null {
  const matches: Match[] = [];
  for (let row = 0; row < GRID; row++) {
    for (let column = 0; column < GRID; column++) {
      const across = (column + 0.5) / GRID - 0.5;
      const down = (row + 0.5) / GRID - 0.5;
      const from: PixelPoint = [box.x + across * INNER * box.w, box.y + down * INNER * box.h];
      const to = followPoint(picture, next, from, applyMotion(guess, from));
      const back = to && followPoint(next, picture, to, from);
      if (to && back && Math.hypot(back[0] - from[0], back[1] - from[1]) < RETURN) matches.push({ from, to });
    }
  }
  const found = commonMotion(matches, BEND);
  if (!found || found.count < LEAST_SHARE * GRID * GRID) return null;
  const growth = Math.hypot(found.motion.a, found.motion.b);
  return growth < MOST_GROWTH && growth > 1 / MOST_GROWTH ? found.motion : null;
}
