/** The camera's own movement: how the picture moves at its middle, added up. People in it have no say. */

import type { Size } from '../frames.ts';
import { coarseSize } from '../matte/coarse.ts';
import { peopleFinder } from '../matte/person.ts';
import type { Follower } from './follower.ts';
import { commonMotion, followPoint, type Match, type Point } from './points.ts';
import { greyOf, type Pyramid, pyramidOf } from './pyramid.ts';

const COLUMNS = 16;
const ROWS = 9;

/** Frames after which the people are looked for again. */
const LOOK_AGAIN = 10;
/** From which sureness on a pixel counts as a person's. */
const PERSON = 0.1;

/** How far a point may lie from where the camera's movement takes it, in shares of the picture's width. */
const TOLERANCE = 1 / 1600;
/** With fewer points that agree, the picture tells nothing: it is even, blurred, or another scene. */
const LEAST_SHARE = 0.25;
const LEAST_COUNT = 8;

export async function cameraFollower(size: Size): Promise<Follower> {
  const { width, height } = size;
  const findPeople = await peopleFinder(size);
  const small = coarseSize(size);
  let sure: Float32Array = new Float32Array();
  let last: Pyramid | null = null;
  let count = 0;
  let [x, y] = [0.5, 0.5];

  const isPerson = (u: number, v: number) => {
    const at = Math.floor(v * small.height) * small.width + Math.floor(u * small.width);
    return sure[at]! > PERSON;
  };

  return (pixels) => {
    const next = pyramidOf(greyOf(pixels), size);
    const matches = last ? matchesBetween(last, next, size, isPerson) : [];
    last = next;
    if (count++ % LOOK_AGAIN === 0) sure = findPeople(pixels);
    if (count === 1) return [x, y, 1, 1, 1];

    const found = commonMotion(matches, TOLERANCE * width);
    const needed = Math.max(LEAST_COUNT, LEAST_SHARE * matches.length);
    if (!found || found.count < needed) return [x, y, 1, 1, 0];
    x += found.motion.dx / width;
    y += found.motion.dy / height;
    return [x, y, 1, 1, 1];
  };
}

/** Places count from the picture's middle: where it goes is what the camera did, whatever turns or grows around it. */
function matchesBetween(
  last: Pyramid,
  next: Pyramid,
  { width, height }: Size,
  isLeftOut: (u: number, v: number) => boolean,
): Match[] {
  const fromMiddle = ([x, y]: Point): Point => [x - width / 2, y - height / 2];
  return Array.from({ length: COLUMNS * ROWS }, (_, i): Match[] => {
    const u = ((i % COLUMNS) + 0.5) / COLUMNS;
    const v = (Math.floor(i / COLUMNS) + 0.5) / ROWS;
    const from: Point = [u * width, v * height];
    const to = isLeftOut(u, v) ? null : followPoint(last, next, from);
    return to ? [{ from: fromMiddle(from), to: fromMiddle(to) }] : [];
  }).flat();
}
