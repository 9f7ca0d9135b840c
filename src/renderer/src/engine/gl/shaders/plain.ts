/** The shader for pictures without effects. It is drawn most often, so it is small. */

import { COLOR_PART } from './colorMaths.ts';
import { QUAD_VERTEX, type Shader } from './shader.ts';

const UNIFORMS = { uMatrix: 'mat3', uTex: 'sampler2D', uOpacity: 'float' };

export const PLAIN_SHADER: Shader<keyof typeof UNIFORMS> = {
  vertex: QUAD_VERTEX,
  fragment: `
void main() {
  outColor = texture(uTex, vUv) * uOpacity;
}
`,
  uniforms: UNIFORMS,
  units: { uTex: 0 },
};

/** Converts premultiplied to straight alpha: divides the colours by it. */
export const STRAIGHT_ALPHA_SHADER: Shader<'uTex'> = {
  vertex: QUAD_VERTEX,
  fragment: `${COLOR_PART}
void main() {
  vec4 pixel = texture(uTex, vUv);
  outColor = vec4(straight(pixel), pixel.a);
}
`,
  uniforms: { uTex: 'sampler2D' },
  units: { uTex: 0 },
};
