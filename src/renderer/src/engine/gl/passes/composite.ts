/** Puts a picture together from others that are laid over each other. */

import type { Compositor } from '../Compositor.ts';
import type { Gpu, Picture, Target } from '../Gpu.ts';
import { PARTIAL_SHADER } from '../shaders/partial.ts';
import { drawPlain } from './plain.ts';

type Box = { x: number; y: number; w: number; h: number };

export type CompositedPicture = {
  picture: Picture;
  /** From the picture's corners to those of the pile, both from −1 to 1 and y upwards: like a canvas's own matrix. */
  matrix: readonly [a: number, b: number, c: number, d: number, e: number, f: number];
  opacity: number;
  /**
   * How much of it shows along a way that leads from 0 to 1: all of it before the way and nothing after, or only a band
   * on it, which is this strong in the middle. The picture's corners tell where on the way they are.
   */
  shown?: { bottomLeft: number; bottomRight: number; topLeft: number; band?: number } | null;
  /** The part of the pile on which it shows, in pixels from the top left. */
  inside?: Box | null;
};

/** An empty pile. It is the caller's to give back. */
export function newTransparentTarget(comp: Compositor, w: number, h: number): Target {
  const pile = comp.targets.take(w, h, true);
  const { gl } = comp.gpu;
  comp.gpu.into(pile);
  gl.clearColor(0, 0, 0, 0);
  gl.clear(gl.COLOR_BUFFER_BIT);
  return pile;
}

const place = new Float32Array(9);

export function compositePicture({ gpu }: Compositor, pile: Target, laid: CompositedPicture): void {
  const { picture, matrix, opacity, shown, inside } = laid;
  const [a, b, c, d, e, f] = matrix;
  place.set([a, b, 0, c, d, 0, e, f, 1]);
  gpu.into(pile, true, inside && boxIn(pile, inside));
  if (shown) drawShown(gpu, picture, opacity, shown);
  else drawPlain(gpu, picture, place, opacity);
}

/** Counted from the bottom, in whole pixels. */
function boxIn(pile: Target, { x, y, w, h }: Box): Box {
  return { x: Math.round(x), y: Math.round(pile.h - y - h), w: Math.round(w), h: Math.round(h) };
}

function drawShown(gpu: Gpu, { tex }: Picture, opacity: number, shown: NonNullable<CompositedPicture['shown']>): void {
  const { gl } = gpu;
  const { bottomLeft, bottomRight, topLeft, band = 0 } = shown;
  const at = gpu.use(PARTIAL_SHADER);
  gl.uniformMatrix3fv(at('uMatrix'), false, place);
  gl.uniform1f(at('uOpacity'), opacity);
  gl.uniform3f(at('uWay'), bottomLeft, bottomRight - bottomLeft, topLeft - bottomLeft);
  gl.uniform1f(at('uBand'), band);
  gpu.draw(tex);
}
