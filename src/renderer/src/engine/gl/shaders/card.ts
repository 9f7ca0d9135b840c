/** The shader for cards: a picture with rounded corners in perspective, or its shadow, glow or reflection. */

import type { Shader } from './shader.ts';

const UNIFORMS = {
  /** For each corner its place in the target (-1 to 1) and its perspective divisor. */
  uCorner: 'vec3[4]',
  uTex: 'sampler2D',
  /** The card's size in its own plane; radius, frame line and soft edge are measured in the same unit. */
  uSize: 'vec2',
  /** Corner radius, width of the frame line, brightness, opacity. */
  uLook: 'vec4',
  uFrame: 'vec3',
  /** The share of the picture that shows, and how far it lies off the picture's centre. */
  uCrop: 'vec2',
  uShift: 'vec2',
  /** A colour in place of the picture, and 1 when there is one. */
  uFlat: 'vec4',
  uSoft: 'float',
  /** The mipmap level that is read. */
  uBlur: 'float',
  /** Strength of a reflection at the picture's bottom edge, 0 for a card that is none. */
  uMirror: 'float',
  /** 1 for a carved picture, and the step towards the light on it. */
  uCarve: 'vec3',
};

/** The perspective divisor in `w` keeps the picture undistorted on a tilted card. */
const CARD_VERT = `#version 300 es
layout(location = 0) in vec2 aPos;
uniform vec3[4] uCorner;
out vec2 vUv;

void main() {
  vUv = aPos * 0.5 + 0.5;
  vec3 corner = uCorner[gl_VertexID];
  gl_Position = vec4(corner.xy * corner.z, 0.0, corner.z);
}
`;

const CARD_FRAG = `
/** The picture's shape, engraved: one edge is in shadow, the opposite one is lit. */
vec4 carved(float own, vec2 at) {
  float lit = texture(uTex, at + uCarve.yz).a;
  float dark = own * (1.0 - lit);
  float bright = 0.6 * (1.0 - own) * lit;
  return vec4(vec3(bright), clamp(0.2 * own + 0.42 * dark + bright, 0.0, 1.0));
}

vec4 surface() {
  if (uFlat.a > 0.5) return uFlat;
  vec2 at = 0.5 + uShift + (vUv - 0.5) * uCrop;
  if (uBlur > 0.0) return textureLod(uTex, clamp(at, 0.0, 1.0), uBlur);
  vec4 c = texture(uTex, at);
  return uCarve.x > 0.5 ? carved(c.a, at) : c;
}

void main() {
  float radius = uLook.x;
  float frame = uLook.y;
  vec2 beyond = abs((vUv - 0.5) * uSize) - (0.5 * uSize - uSoft) + radius;
  float outline = length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0) - radius;
  float pixel = max(fwidth(outline), 1e-4);
  float inside = uSoft > 0.0 ? 1.0 - smoothstep(-uSoft, uSoft, outline) : 1.0 - smoothstep(-pixel, 0.0, outline);

  vec4 c = surface();
  if (frame > 0.0) c = mix(c, vec4(uFrame, 1.0), smoothstep(-frame - pixel, -frame, outline));
  c.rgb *= uLook.z;
  if (uMirror > 0.0) c *= uMirror * (1.0 - smoothstep(0.0, 0.6, vUv.y));
  outColor = c * inside * uLook.w;
}
`;

export const CARD_SHADER: Shader<keyof typeof UNIFORMS> = {
  vertex: CARD_VERT,
  fragment: CARD_FRAG,
  uniforms: UNIFORMS,
  units: { uTex: 0 },
};
