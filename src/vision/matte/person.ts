/** The matte of the people in a picture. */

import type { Size } from '#shared/geometry.ts';
import { loadModel } from '../tflite.ts';
import { coarseSize } from './coarse.ts';
import { type ColorPlanes, createPlane, createShrinker, type Plane, stepsBetween } from './planes.ts';
import { dropPatches } from './regions.ts';

type Finder = (pixels: Uint8Array) => Plane;

/**
 * Tells how surely each pixel of a small picture shows a person. Of the two models, one takes any shape squeezed into a
 * square. The other was made for wide pictures and sees people from far away, but loses the shoulders of who is near:
 * there, the mean of both is better than either.
 */
export async function createPeopleFinder(size: Size): Promise<Finder> {
  const small = coarseSize(size);
  const square = { width: small.width, height: small.width };
  const findAny = await createFinder('selfie_segmentation', size, square);
  const findFar =
    small.height < square.height ? await createFinder('selfie_segmentation_landscape', size, small) : null;
  return (pixels) => {
    const any = findAny(pixels);
    const far = findFar?.(pixels);
    const people = far ? any.map((sure, at) => (sure + far[at]!) / 2) : any;
    dropPatches(people, small);
    return people;
  };
}

/** Wider pictures are looked at in this shape: of who sits close to a webcam, the models lose a shoulder else. */
const WIDEST = 4 / 3;

/** How many of a model's rows show the picture. The others go on with its last one, as if there was more of the people. */
function rowsOf({ width, height }: Size, all: number): number {
  return Math.min(all, Math.round((all * height * WIDEST) / width));
}

/** Looks with one of the models, which takes pictures of the size `taken`. */
async function createFinder(model: string, size: Size, taken: Size): Promise<Finder> {
  const run = await loadModel(model);
  const { width } = taken;
  const rows = rowsOf(size, taken.height);
  const shrink = createShrinker(size, { width, height: rows });
  const colors: ColorPlanes = [createPlane(taken), createPlane(taken), createPlane(taken)];
  const input = new Float32Array(3 * width * taken.height);
  const small = coarseSize(size);
  const { first, share } = stepsBetween(rows, small.height);
  return (pixels) => {
    shrink(pixels, colors);
    for (const color of colors)
      for (let row = rows; row < taken.height; row++) color.copyWithin(row * width, (rows - 1) * width, rows * width);
    for (let i = 0, at = 0; at < input.length; i++) for (const color of colors) input[at++] = color[i]!;
    const found = run(input)[0]!;
    return createPlane(small).map((_, at) => {
      const x = at % width;
      const y = (at - x) / width;
      const above = first[y]! * width + x;
      return found[above]! + (found[above + width]! - found[above]!) * share[y]!;
    });
  };
}
