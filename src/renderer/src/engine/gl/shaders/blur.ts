/** A wide blur in small steps: halving a picture, and spreading one along a line. */

import { QUAD_VERTEX, type Shader } from './shader.ts';

const UNIFORMS = {
  uTex: 'sampler2D',
  /** In shares of the picture that is read: half a pixel to halve it, the way from sample to sample to spread it. */
  uStep: 'vec2',
};

function blurPass(fragment: string): Shader<keyof typeof UNIFORMS> {
  return { vertex: QUAD_VERTEX, fragment, uniforms: UNIFORMS, units: { uTex: 0 } };
}

export const HALVE_SHADER = blurPass(`
void main() {
  vec2 across = vec2(uStep.x, -uStep.y);
  outColor = 0.25 * (
    texture(uTex, vUv + uStep) + texture(uTex, vUv - uStep) + texture(uTex, vUv + across) + texture(uTex, vUv - across)
  );
}
`);

/** The deviation of the bell that `SPREAD` weighs its samples with, in steps. */
export const BLUR_STEPS = 3.2;

export const BLUR_SHADER = blurPass(`
void main() {
  vec4 sum = texture(uTex, vUv);
  float weights = 1.0;
  for (int i = 1; i <= 8; i++) {
    float away = float(i) / ${BLUR_STEPS.toFixed(1)};
    float weight = exp(-0.5 * away * away);
    sum += weight * (texture(uTex, vUv + float(i) * uStep) + texture(uTex, vUv - float(i) * uStep));
    weights += 2.0 * weight;
  }
  outColor = sum / weights;
}
`);
