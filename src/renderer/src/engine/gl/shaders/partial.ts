/** The shader for pictures with a linear fade: they are visible up to a soft edge, or only in a band. */

import { QUAD_VERTEX, type Shader } from './shader.ts';

const UNIFORMS = {
  uMatrix: 'mat3',
  uTex: 'sampler2D',
  uOpacity: 'float',
  /** Where on the fade the picture's bottom left corner is, and how much further its right and its top are. */
  uWay: 'vec3',
  /** Opacity of the band in the middle of the fade; 0 for an edge. */
  uBand: 'float',
};

export const PARTIAL_SHADER: Shader<keyof typeof UNIFORMS> = {
  vertex: QUAD_VERTEX,
  fragment: `
void main() {
  float way = uWay.x + dot(uWay.yz, vUv);
  float shown = uBand > 0.0 ? uBand * max(0.0, 1.0 - abs(2.0 * way - 1.0)) : clamp(1.0 - way, 0.0, 1.0);
  outColor = texture(uTex, vUv) * uOpacity * shown;
}
`,
  uniforms: UNIFORMS,
  units: { uTex: 0 },
};
