/** Composites several pictures into one target. Captions put their pages together with it. */

import type { Compositor } from '../Compositor.ts';
import type { Gpu, Picture, Target } from '../Gpu.ts';
import { PARTIAL_SHADER } from '../shaders/partial.ts';
import { drawPlain } from './plain.ts';

type Box = { x: number; y: number; w: number; h: number };

export type CompositedPicture = {
  picture: Picture;
  /** From the picture's corners to those of the target, both from −1 to 1 and y upwards. Same order as in a canvas. */
  matrix: readonly [a: number, b: number, c: number, d: number, e: number, f: number];
  opacity: number;
  /**
   * A linear fade, from 0 where the picture is still opaque to 1 where it is transparent. The values say where on the
   * fade the picture's corners lie. With `band`, only a band in the middle of the fade is visible, with this opacity.
   */
  fade?: { bottomLeft: number; bottomRight: number; topLeft: number; band?: number } | null;
  /** The picture is clipped to this part of the target, in pixels from the top left. */
  inside?: Box | null;
};

/** The caller gives the target back to the pool. */
export function newTransparentTarget(comp: Compositor, w: number, h: number): Target {
  const target = comp.targets.take(w, h, true);
  const { gl } = comp.gpu;
  comp.gpu.into(target);
  gl.clearColor(0, 0, 0, 0);
  gl.clear(gl.COLOR_BUFFER_BIT);
  return target;
}

const place = new Float32Array(9);

export function compositePicture({ gpu }: Compositor, target: Target, composited: CompositedPicture): void {
  const { picture, matrix, opacity, fade, inside } = composited;
  const [a, b, c, d, e, f] = matrix;
  place.set([a, b, 0, c, d, 0, e, f, 1]);
  gpu.into(target, true, inside && boxFromBottom(target, inside));
  if (fade) drawWithFade(gpu, picture, opacity, fade);
  else drawPlain(gpu, picture, place, opacity);
}

/** The same box from the bottom left, in whole pixels. */
function boxFromBottom(target: Target, { x, y, w, h }: Box): Box {
  return { x: Math.round(x), y: Math.round(target.h - y - h), w: Math.round(w), h: Math.round(h) };
}

function drawWithFade(gpu: Gpu, { tex }: Picture, opacity: number, fade: NonNullable<CompositedPicture['fade']>): void {
  const { gl } = gpu;
  const { bottomLeft, bottomRight, topLeft, band = 0 } = fade;
  const at = gpu.use(PARTIAL_SHADER);
  gl.uniformMatrix3fv(at('uMatrix'), false, place);
  gl.uniform1f(at('uOpacity'), opacity);
  gl.uniform3f(at('uWay'), bottomLeft, bottomRight - bottomLeft, topLeft - bottomLeft);
  gl.uniform1f(at('uBand'), band);
  gpu.draw(tex);
}
