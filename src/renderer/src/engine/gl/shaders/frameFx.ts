/** The shader for transitions, which moves, zooms, turns, blurs, splits, brightens and darkens the whole frame. */

import { QUAD_VERTEX, type Shader } from './shader.ts';

const UNIFORMS = {
  uTex: 'sampler2D',
  /** Offset in shares of the frame (y downwards), zoom, rotation in radians. */
  uFxMove: 'vec4',
  /** Blur across and down, blur towards the middle, colour split. */
  uFxBlur: 'vec4',
  /** Towards white, towards black, stretch across and down. */
  uFxLook: 'vec4',
  /** Soft blur in shares of the frame's width, and the frame's width divided by its height. */
  uFxSoft: 'vec2',
};

const FRAME_FX_PART = `
/** A moved or smaller picture is mirrored at its edges, so that it still fills the frame. */
vec2 mirrored(vec2 p) {
  return 1.0 - abs(1.0 - mod(p, 2.0));
}

vec4 splitSample(vec2 p) {
  vec4 c = texture(uTex, mirrored(p));
  float split = uFxBlur.w;
  if (split != 0.0) {
    c.r = texture(uTex, mirrored(p + vec2(split, 0.0))).r;
    c.b = texture(uTex, mirrored(p - vec2(split, 0.0))).b;
  }
  return c;
}

void main() {
  float aspect = uFxSoft.y;
  vec2 p = (vUv - 0.5) * vec2(aspect, 1.0);
  float c = cos(uFxMove.w);
  float s = sin(uFxMove.w);
  p = vec2(c * p.x + s * p.y, c * p.y - s * p.x) / uFxMove.z / uFxLook.zw;
  p = p / vec2(aspect, 1.0) + 0.5 - uFxMove.xy * vec2(1.0, -1.0);

  vec4 sum = vec4(0.0);
  bool blurs = uFxBlur.xyz != vec3(0.0) || uFxSoft.x != 0.0;
  int samples = blurs ? 16 : 1;
  for (int i = 0; i < samples; i++) {
    float f = float(i) / 15.0;
    float angle = float(i) * 2.39996;
    vec2 at = p + uFxBlur.xy * vec2(1.0, -1.0) * (f - 0.5);
    at = 0.5 + (at - 0.5) * (1.0 - uFxBlur.z * f);
    sum += splitSample(at + vec2(cos(angle), aspect * sin(angle)) * uFxSoft.x * sqrt(f));
  }
  vec4 mean = sum / float(samples);
  mean = mix(mean, vec4(1.0), uFxLook.x);
  outColor = vec4(mean.rgb * (1.0 - uFxLook.y), mean.a);
}
`;

export const FRAME_FX_SHADER: Shader<keyof typeof UNIFORMS> = {
  vertex: QUAD_VERTEX,
  fragment: FRAME_FX_PART,
  uniforms: UNIFORMS,
  units: { uTex: 0 },
};
