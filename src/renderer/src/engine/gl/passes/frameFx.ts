/** Applies the effect of a transition to everything drawn so far. */

import type { FrameFx } from '#shared/motion/transitions.ts';
import type { Compositor } from '../Compositor.ts';
import { FRAME_FX_SHADER } from '../shaders/frameFx.ts';

export function frameFx(comp: Compositor, fx: FrameFx): void {
  const { gpu } = comp;
  const scene = comp.drawScene();
  const { gl } = gpu;
  const next = comp.targets.take(scene.w, scene.h);
  gpu.into(next);
  const at = gpu.use(FRAME_FX_SHADER);
  gl.uniform4f(at('uFxMove'), fx.offsetX, fx.offsetY, fx.zoom, (fx.rotation * Math.PI) / 180);
  gl.uniform4f(at('uFxBlur'), fx.blurX, fx.blurY, fx.radial, fx.split);
  gl.uniform4f(at('uFxLook'), fx.flash, fx.dark, fx.stretchX, fx.stretchY);
  gl.uniform2f(at('uFxSoft'), fx.soft, comp.projectW / comp.projectH);
  gpu.draw(scene.tex);
  comp.replaceScene(next);
}
