/** Makes a blurred copy of everything drawn so far, for glass. The wider the blur, the smaller the copy. */

import { clamp } from '#shared/numbers.ts';
import type { Compositor } from '../Compositor.ts';
import type { Picture, Target } from '../Gpu.ts';
import { BLUR_SHADER, BLUR_STEPS, HALVE_SHADER } from '../shaders/blur.ts';
import type { Shader } from '../shaders/shader.ts';

/** A larger sigma, in pixels, needs a smaller picture. */
const FULL_SIZE = 2.25;
const MOST_HALVINGS = 4;

/** `sigma` is the standard deviation in pixels of the scene. The caller gives the copy back to the pool. */
export function blurredScene(comp: Compositor, sigma: number): Target {
  const halvings = clamp(Math.floor(Math.log2(sigma / FULL_SIZE)), 0, MOST_HALVINGS);
  let copy: Target | null = null;
  const draw = (shader: Shader<'uTex' | 'uStep'>, w: number, h: number, x: number, y: number) => {
    const from: Picture = copy ?? comp.drawScene();
    const next = comp.targets.take(w, h);
    comp.gpu.into(next);
    comp.gpu.gl.uniform2f(comp.gpu.use(shader)('uStep'), x / from.w, y / from.h);
    comp.gpu.draw(from.tex);
    if (copy) comp.targets.giveBack(copy);
    copy = next;
    return next;
  };

  let { w, h } = comp.size;
  for (let i = 0; i < halvings; i++) {
    w = Math.ceil(w / 2);
    h = Math.ceil(h / 2);
    draw(HALVE_SHADER, w, h, 0.5, 0.5);
  }
  // It is blurred twice along each axis. Two blurs make one that is wider by the square root of 2.
  const step = sigma / 2 ** halvings / Math.SQRT2 / BLUR_STEPS;
  draw(BLUR_SHADER, w, h, step, 0);
  draw(BLUR_SHADER, w, h, 0, step);
  draw(BLUR_SHADER, w, h, step, 0);
  return draw(BLUR_SHADER, w, h, 0, step);
}
