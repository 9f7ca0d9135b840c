/** Draws a picture without effects: over the whole target, or where `matrix` places it. */

import type { Gpu, Picture } from '../Gpu.ts';
import { PLAIN_SHADER } from '../shaders/plain.ts';
import { WHOLE_TARGET } from '../shaders/shader.ts';

export function drawPlain(gpu: Gpu, { tex }: Picture, matrix: Float32Array = WHOLE_TARGET, opacity = 1): void {
  const { gl } = gpu;
  const at = gpu.use(PLAIN_SHADER);
  gl.uniformMatrix3fv(at('uMatrix'), false, matrix);
  gl.uniform1f(at('uOpacity'), opacity);
  gpu.draw(tex);
}
