/** The matte of the people in a picture. */

import type { Size } from '#shared/geometry.ts';
import { loadModel } from '../tflite.ts';
import { coarseSize } from './coarse.ts';
import { type Colors, type Plane, plane, shrinker, stepsBetween } from './planes.ts';

type Finder = (pixels: Uint8Array) => Plane;

/**
 * Tells how surely each pixel of a small picture shows a person. Of the two models, one takes any shape squeezed into a
 * square. The other was made for wide pictures and sees people from far away, but loses the shoulders of who is near:
 * there, the mean of both is better than either.
 */
export async function peopleFinder(size: Size): Promise<Finder> {
  const small = coarseSize(size);
  const square = { width: small.width, height: small.width };
  const findAny = await finder('selfie_segmentation', size, square);
  if (small.height === square.height) return findAny;
  const findFar = await finder('selfie_segmentation_landscape', size, small);
  const { first, share } = stepsBetween(square.height, small.height);
  return (pixels) => {
    const any = findAny(pixels);
    return findFar(pixels).map((sure, at) => {
      const x = at % small.width;
      const y = (at - x) / small.width;
      const above = first[y]! * square.width + x;
      return (sure + any[above]! + (any[above + square.width]! - any[above]!) * share[y]!) / 2;
    });
  };
}

async function finder(model: string, size: Size, small: Size): Promise<Finder> {
  const run = await loadModel(model);
  const shrink = shrinker(size, small);
  const colors: Colors = [plane(small), plane(small), plane(small)];
  const input = new Float32Array(3 * small.width * small.height);
  return (pixels) => {
    shrink(pixels, colors);
    for (let i = 0, at = 0; at < input.length; i++) for (const color of colors) input[at++] = color[i]!;
    return run(input)[0]!;
  };
}
