/** A blurred copy of everything drawn so far. The wider the blur, the smaller the copy. */

import { clamp } from '#shared/numbers.ts';
import type { Compositor } from '../Compositor.ts';
import type { Picture, Target } from '../Gpu.ts';
import { BLUR_SHADER, BLUR_STEPS, HALVE_SHADER } from '../shaders/blur.ts';
import type { Shader } from '../shaders/shader.ts';

/** A deviation of this many pixels can be drawn without making the picture smaller. */
const FULL_SIZE = 2.25;
const MOST_HALVINGS = 4;

/** `sigma` is the deviation in pixels of the scene. The copy is the caller's to give back. */
export function blurredScene(comp: Compositor, sigma: number): Target {
  const halvings = clamp(Math.floor(Math.log2(sigma / FULL_SIZE)), 0, MOST_HALVINGS);
  let copy: Target | null = null;
  const draw = (shader: Shader<'uTex' | 'uStep'>, w: number, h: number, x: number, y: number) => {
    const from: Picture = copy ?? comp.drawScene();
    const next = comp.targets.take(w, h);
    comp.gpu.into(next);
    comp.gpu.gl.uniform2f(comp.gpu.use(shader)('uStep'), x / from.w, y / from.h);
    comp.gpu.draw(from.tex);
    if (copy) comp.targets.give(copy);
    copy = next;
    return next;
  };

  let { w, h } = comp.size;
  for (let i = 0; i < halvings; i++) {
    w = Math.ceil(w / 2);
    h = Math.ceil(h / 2);
    draw(HALVE_SHADER, w, h, 0.5, 0.5);
  }
  // Twice along each axis: the deviations add up by their squares.
  const step = sigma / 2 ** halvings / Math.SQRT2 / BLUR_STEPS;
  draw(BLUR_SHADER, w, h, step, 0);
  draw(BLUR_SHADER, w, h, 0, step);
  draw(BLUR_SHADER, w, h, step, 0);
  return draw(BLUR_SHADER, w, h, 0, step);
}
