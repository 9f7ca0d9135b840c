/**
 * Sets the uniforms for selections: which part of a picture a colour node or a cut-out applies to. They come from
 * colour keys, shapes, subject mattes and clip masks.
 */

import type { ColorKey, ColorMask, ColorShape } from '#shared/color/grade.ts';
import { type Cutout, matteId, matteLevels } from '#shared/tracking/mattes.ts';
import type { Compositor } from './Compositor.ts';
import type { Picture, Uniforms } from './Gpu.ts';
import { type LayerUniform, TEXTURE_UNIT } from './shaders/layer.ts';
import { SELECTION_BIT, SHAPE_NUMBER } from './shaders/node.ts';

type At = Uniforms<LayerUniform>;

/** The texture keys of the subject mattes that are loaded for a picture, by matte name. */
export type Mattes = Record<string, string>;

/** A node without a selection applies to the whole picture. */
export function setSelection(
  comp: Compositor,
  at: At,
  mask: ColorMask | null,
  size: { w: number; h: number },
  mattes: Mattes,
): void {
  const { gl } = comp.gpu;
  let parts = 0;
  if (mask?.key.on) {
    parts |= SELECTION_BIT.key;
    setKey(gl, at, mask.key, size);
  }
  if (mask && mask.shape.type !== 'none') {
    parts |= SELECTION_BIT.shape;
    gl.uniform1i(at('uShape'), SHAPE_NUMBER[mask.shape.type]);
    setShape(gl, at, mask.shape, size);
  }
  if (mask?.matte && bindMatte(comp, at, 'node', mask.matte, mattes)) parts |= SELECTION_BIT.matte;
  gl.uniform1i(at('uSelect'), parts);
  gl.uniform1i(at('uInvert'), Number(!!mask?.invert));
}

function setKey(gl: WebGL2RenderingContext, at: At, key: ColorKey, { w, h }: { w: number; h: number }): void {
  const steady = key.soft > 0 ? Math.max(1, Math.min(w, h) / 720) : 0;
  gl.uniform4f(at('uKeyHue'), key.hue, key.hueWidth, key.soft * 0.07, steady);
  gl.uniform4f(at('uKeyRange'), key.satMin, key.satMax, key.lumMin, key.lumMax);
  gl.uniform1f(at('uKeySoft'), key.soft * 0.22);
}

function setShape(gl: WebGL2RenderingContext, at: At, shape: ColorShape, { w, h }: { w: number; h: number }): void {
  const halfW = Math.max(0.5, (shape.w * w) / 2);
  const halfH = Math.max(0.5, (shape.h * h) / 2);
  const reach = shape.type === 'linear' ? Math.max(w, h) / 2 : Math.min(halfW, halfH);
  const turn = (shape.rotation * Math.PI) / 180;
  gl.uniform4f(at('uShapeBox'), shape.x * w, shape.y * h, halfW, halfH);
  gl.uniform3f(at('uShapeEdge'), Math.cos(turn), Math.sin(turn), shape.feather * reach);
}

/** A matte is used for the selection of a colour node, or to cut out a layer. */
const MATTE_PLACES = {
  node: { unit: TEXTURE_UNIT.matte, levels: 'uMatteLevels', texel: 'uMatteTexel' },
  cut: { unit: TEXTURE_UNIT.cut, levels: 'uCutLevels', texel: 'uCutTexel' },
} as const;

/** Binds a matte, and returns its picture. Returns null when it isn't loaded. */
export function bindMatte(
  comp: Compositor,
  at: At,
  place: keyof typeof MATTE_PLACES,
  use: Cutout,
  mattes: Mattes,
): Picture | null {
  const key = mattes[matteId(use)];
  const matte = key === undefined ? null : comp.picture(key);
  if (!matte) return null;
  const { gl } = comp.gpu;
  const { unit, levels, texel } = MATTE_PLACES[place];
  const [black, white] = matteLevels(use.shrink);
  const blur = (use.feather * 9 * Math.max(matte.w, matte.h)) / 1920;
  comp.gpu.bind(unit, matte.tex);
  gl.uniform4f(at(levels), black, white, blur, Number(!!use.invert));
  gl.uniform2f(at(texel), 1 / matte.w, 1 / matte.h);
  return matte;
}

/** Binds the picture of a clip's own masks. Without one, the whole layer shows. */
export function bindClipMask(comp: Compositor, at: At, key: string | null | undefined): void {
  const mask = key ? comp.picture(key) : null;
  comp.gpu.gl.uniform1i(at('uUseClipMask'), Number(!!mask));
  if (mask) comp.gpu.bind(TEXTURE_UNIT.clipMask, mask.tex);
}
