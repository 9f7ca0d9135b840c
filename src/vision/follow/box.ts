/** Tracks whatever is inside a box, by points on it. */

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

/** Points on each side of the grid, and the share of the box that it covers. */
const GRID = 8;
const INNER = 0.9;

/** A point is followed to the next frame and back. It may end so far from its start, in pixels. */
const RETURN = 0.7;
/** How far a point may be from the common movement, in pixels. Faces and hands bend. */
const BEND = 1.5;
/** The share of all points that have to agree. */
const LEAST_SHARE = 0.25;
/** A frame isn't compared with the reference any more when the subject has grown or shrunk by this factor. */
const MOST_GROWTH = 1.15;

/** A lost subject is searched for in the whole picture every so many frames. */
const LOOK_AGAIN = 6;

export function createBoxTracker({ width, height }: Size, marked: MarkedBox): Tracker {
  /** The frame that others are compared with. It is kept as long as possible, so that small errors don't add up. */
  let reference: Sight | null = null;
  let last: Sight | null = null;
  /** The movement since the reference. */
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

/** Returns how the subject has moved since `sight`, near a guess; null when too few points agree. */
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
