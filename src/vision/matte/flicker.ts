/**
 * Removes flicker from the small mattes of a film. Where the picture only moved as a whole since the last frame, most
 * of the last matte is kept. Things that move by themselves get their new matte, so that no trail follows a hand.
 */

import type { Size } from '#shared/geometry.ts';
import { clearestPoints, commonMotion, matchesBetween, type PictureMotion, STILL } from '../follow/points.ts';
import { type Pyramid, pyramidOf } from '../follow/pyramid.ts';
import { type ColorPlanes, createBoxBlur, createPlane, createShrinker, type Plane } from './planes.ts';

/** How much of the last matte is kept where nothing has changed. */
const KEPT = 0.9;
/** A difference of colours, from 0 to 1, that may still be noise. */
const NOISE = 0.04;
/** Differences are averaged this far around a pixel, in pixels of the small picture. */
const REACH = 2;
/** How far a point may be from the common movement, in pixels of the small picture. */
const TOLERANCE = 0.5;
/** If less of the subject stays the same, there was a cut. */
const SAME_SCENE = 0.5;

/** The last frame. */
type Sight = { picture: Pyramid; colors: ColorPlanes; matte: Plane };

/** Returns a function that takes the mattes of a film one after another, each with its frame. */
export function createFlickerRemover(size: Size, small: Size): (pixels: Uint8Array, matte: Plane) => Plane {
  const shrink = createShrinker(size, small);
  const smooth = createBoxBlur(small, REACH);
  const earlier = createPlane(small);
  const change = createPlane(small);
  let last: Sight | null = null;

  return (pixels, matte) => {
    const colors: ColorPlanes = [createPlane(small), createPlane(small), createPlane(small)];
    shrink(pixels, colors);
    const picture = pyramidOf(lumaOfPlanes(colors), small);
    let steady = matte;
    if (last) {
      const motion =
        commonMotion(matchesBetween(picture, last.picture, clearestPoints(picture[0]!)), TOLERANCE)?.motion ?? STILL;
      lookBack(last, motion, colors, small, earlier, change);
      smooth(change, change);
      const goesOn = change.map((change) => Math.exp(-change / NOISE ** 2));
      if (isSameScene(matte, earlier, goesOn)) {
        steady = matte.map((share, i) => share + KEPT * goesOn[i]! * (earlier[i]! - share));
      }
    }
    // A copy, since the caller may transfer its matte to another thread.
    last = { picture, colors, matte: steady.slice() };
    return steady;
  };
}

function lumaOfPlanes([red, green, blue]: ColorPlanes): Uint8Array {
  return new Uint8Array(green.length).map((_, i) => 54 * red[i]! + 183 * green[i]! + 18 * blue[i]!);
}

function isSameScene(matte: Plane, earlier: Plane, goesOn: Plane): boolean {
  let [all, same] = [0, 0];
  for (let i = 0; i < matte.length; i++) {
    const share = Math.max(matte[i]!, earlier[i]!);
    all += share;
    same += share * goesOn[i]!;
  }
  return same > SAME_SCENE * all;
}

/**
 * For each pixel, reads the last matte at the place where it came from, and how much its colour has changed, squared.
 */
function lookBack(
  last: Sight,
  motion: PictureMotion,
  colors: ColorPlanes,
  { width, height }: Size,
  matte: Plane,
  change: Plane,
) {
  const { a, b, dx, dy } = motion;
  const [middleX, middleY] = [width / 2, height / 2];
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at++) {
      const u = a * (x - middleX) - b * (y - middleY) + dx + middleX;
      const v = b * (x - middleX) + a * (y - middleY) + dy + middleY;
      if (u < 0 || v < 0 || u > width - 1 || v > height - 1) {
        change[at] = 1;
        continue;
      }
      const left = Math.min(width - 2, Math.floor(u));
      const top = Math.min(height - 2, Math.floor(v));
      const [right, below] = [u - left, v - top];
      const from = top * width + left;
      const read = (plane: Plane) =>
        (plane[from]! * (1 - right) + plane[from + 1]! * right) * (1 - below) +
        (plane[from + width]! * (1 - right) + plane[from + width + 1]! * right) * below;
      matte[at] = read(last.matte);
      let sum = 0;
      for (let c = 0; c < 3; c++) sum += (read(last.colors[c]!) - colors[c]![at]!) ** 2;
      change[at] = sum / 3;
    }
  }
}
