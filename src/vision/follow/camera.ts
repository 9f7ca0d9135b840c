/** Tracks the camera's movement: adds up how the middle of the picture moves. People in it are ignored. */

import type { Size } from '#shared/geometry.ts';
import { coarseSize } from '../matte/coarse.ts';
import { createPeopleFinder } from '../matte/person.ts';
import { createBoxBlur } from '../matte/planes.ts';
import {
  applyMotion,
  clearestPoints,
  commonMotion,
  matchesBetween,
  type PictureMotion,
  type PixelPoint,
  STILL,
} from './points.ts';
import { type Pyramid, pyramidOf, toLuma } from './pyramid.ts';
import type { Tracker } from './tracker.ts';

/** A pixel counts as a person's from this share on. */
const PERSON = 0.1;
/**
 * How far points must be from a person, in pixels of the small picture, since the area around a point is compared too.
 */
const MARGIN = 4;

/** How far a point may be from the common movement, in shares of the picture's width. */
const TOLERANCE = 1 / 1600;
/** With fewer points that agree, no movement is found: the picture is even or blurred, or shows another scene. */
const LEAST_SHARE = 0.25;
const LEAST_COUNT = 8;
/** While this share of the points agrees, the reference is kept, so that small errors don't add up. */
const KEPT_SHARE = 0.5;

export async function createCameraTracker(size: Size): Promise<Tracker> {
  const { width, height } = size;
  const findPeople = await createPeopleFinder(size);
  const small = coarseSize(size);
  const widen = createBoxBlur(small, MARGIN);
  /** The frame that others are compared with. */
  let reference: { picture: Pyramid; points: PixelPoint[] } | null = null;
  let last: { picture: Pyramid; pixels: Uint8Array } | null = null;
  /** The movement from the reference to the last frame. */
  let motion = STILL;
  let [x, y] = [0.5, 0.5];

  const pointsIn = (picture: Pyramid, pixels: Uint8Array) => {
    const people = findPeople(pixels);
    widen(people, people);
    return clearestPoints(picture[0]!).filter(([x, y]) => {
      const [row, column] = [Math.floor((y / height) * small.height), Math.floor((x / width) * small.width)];
      return people[row * small.width + column]! < PERSON;
    });
  };
  const motionTo = (next: Pyramid, leastShare: number) => {
    if (!reference) return null;
    const matches = matchesBetween(reference.picture, next, reference.points, motion);
    const found = commonMotion(matches, TOLERANCE * width);
    return found && found.count >= Math.max(LEAST_COUNT, leastShare * matches.length) ? found.motion : null;
  };

  return (pixels) => {
    const picture = pyramidOf(toLuma(pixels), size);
    const isFirst = !last;
    let next = motionTo(picture, KEPT_SHARE);
    if (!next && last) {
      reference = { picture: last.picture, points: pointsIn(last.picture, last.pixels) };
      motion = STILL;
      next = motionTo(picture, LEAST_SHARE);
    }
    last = { picture, pixels };
    if (next) {
      const [dx, dy] = applyMotion(next, middleAfter(motion));
      x += dx / width;
      y += dy / height;
      motion = next;
    }
    return [x, y, 1, 1, next || isFirst ? 1 : 0];
  };
}

/** The point that a movement brings to the picture's middle. */
function middleAfter({ a, b, dx, dy }: PictureMotion): PixelPoint {
  const square = a * a + b * b;
  return [-(a * dx + b * dy) / square, (b * dx - a * dy) / square];
}
