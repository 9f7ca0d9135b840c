/** Finds the people in a picture, as a small matte. */

import type { Size } from '#shared/geometry.ts';
import { loadModel } from '../tflite.ts';
import { coarseSize } from './coarse.ts';
import { type ColorPlanes, createPlane, createShrinker, type Plane, stepsBetween } from './planes.ts';
import { dropPatches } from './regions.ts';

type Finder = (pixels: Uint8Array) => Plane;

/**
 * Returns a function that finds how surely each pixel of a small picture shows a person. One of the two models takes
 * any picture, squeezed into a square. The other is made for wide pictures: it finds people far away, but misses the
 * shoulders of people nearby. For wide pictures the mean of both is better than either.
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

/** Wider pictures are squeezed into this shape. Otherwise the models miss a shoulder of people close to a webcam. */
const WIDEST = 4 / 3;

/** How many of a model's rows hold the picture. The rows below repeat its last one, as if the people went on. */
function rowsOf({ width, height }: Size, all: number): number {
  return Math.min(all, Math.round((all * height * WIDEST) / width));
}

/** Returns a finder with one of the models, which takes pictures of the size `taken`. */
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
