/** The matte of the people in a picture. */

import type { Size } from '../frames.ts';
import { loadModel } from '../tflite.ts';
import { coarseSize } from './coarse.ts';
import { type Colors, type Plane, plane, shrinker } from './planes.ts';

/** One model was made for wide pictures; the other takes any shape squeezed into a square. */
const [WIDE, SQUARE] = ['selfie_segmentation_landscape', 'selfie_segmentation'];

/** Tells how surely each pixel of a small picture shows a person. */
export async function peopleFinder(size: Size): Promise<(pixels: Uint8Array) => Plane> {
  const small = coarseSize(size);
  const run = await loadModel(small.width > small.height ? WIDE! : SQUARE!);
  const shrink = shrinker(size, small);
  const colors: Colors = [plane(small), plane(small), plane(small)];
  const input = new Float32Array(3 * small.width * small.height);
  return (pixels) => {
    shrink(pixels, colors);
    for (let i = 0, at = 0; at < input.length; i++) for (const color of colors) input[at++] = color[i]!;
    return run(input)[0]!;
  };
}
