/** The shaders for a wide Gaussian blur: one halves the size of a picture, the other blurs it along a line. */

import { QUAD_VERTEX, type Shader } from './shader.ts';

const UNIFORMS = {
  uTex: 'sampler2D',
  /** In shares of the picture: half a pixel to halve it, the distance between two samples to blur it. */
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

/** The standard deviation of the blur, in steps from sample to sample. */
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
