/** Bends a picture along a curve, for text on a path. The layer is then drawn from the bent copy. */

import type { TextCurve } from '#shared/layers/textPath.ts';
import type { Compositor } from '../Compositor.ts';
import type { Target } from '../Gpu.ts';
import { BEND_SHADER, CURVE_POINTS } from '../shaders/bend.ts';

const STRIPS = 512;

/** Lengths are in one unit of the caller's choice. */
type BendDraw = {
  /** Texture key of the picture, and its size. */
  key: string;
  width: number;
  height: number;
  curve: TextCurve;
  /** How far from the curve's start the picture begins. */
  shift: number;
  /** On an open curve, the picture fades in and out over this length at the ends. */
  fade: number;
  /** The size of the copy, and where on it the curve's own (0, 0) is. */
  room: { width: number; height: number; x: number; y: number };
};

/** Returns the bent copy, which the caller gives back to the pool; null when there is no picture under the key. */
export function bendPicture(
  comp: Compositor,
  { key, width, height, curve, shift, fade, room }: BendDraw,
): Target | null {
  const picture = comp.picture(key);
  if (!picture) return null;
  const { gpu } = comp;
  const { gl } = gpu;
  const detail = Math.min(picture.w / width, gpu.maxSize / Math.max(room.width, room.height));
  const pixels = (length: number) => Math.max(1, Math.round(length * detail));
  const copy = comp.targets.take(pixels(room.width), pixels(room.height), true);
  gpu.into(copy, true);
  gl.clearColor(0, 0, 0, 0);
  gl.clear(gl.COLOR_BUFFER_BIT);

  const at = gpu.use(BEND_SHADER);
  gl.uniform4fv(at('uCurve'), pointsOf(curve, room.x, room.y));
  gl.uniform3f(at('uTarget'), room.width, room.height, curve.length);
  gl.uniform3f(at('uPicture'), width, height, shift);
  gl.uniform1f(at('uFade'), curve.closed ? 0 : fade);
  gl.uniform1f(at('uStrips'), STRIPS);
  gpu.bind(0, picture.tex);
  gl.drawArraysInstanced(gl.TRIANGLE_STRIP, 0, 4, STRIPS);
  return copy;
}

const points = new Float32Array(4 * CURVE_POINTS);

function pointsOf({ length, at }: TextCurve, right: number, down: number): Float32Array {
  for (let i = 0; i < CURVE_POINTS; i++) {
    const { x, y, a } = at((length * i) / (CURVE_POINTS - 1));
    points.set([right + x, down + y, Math.cos(a), Math.sin(a)], 4 * i);
  }
  return points;
}
