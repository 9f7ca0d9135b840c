/** The shader for pictures that are bent along a curve. They are drawn in narrow strips, which join without a seam. */

import type { Shader } from './shader.ts';

/** The number of points that describe the curve, at equal distances. */
export const CURVE_POINTS = 129;
const GAPS = CURVE_POINTS - 1;

const UNIFORMS = {
  uTex: 'sampler2D',
  /** Place and direction (as a vector) of the curve, in the target's units from its top left corner, y downwards. */
  uCurve: `vec4[${CURVE_POINTS}]`,
  /** The target's size, and the curve's length. */
  uTarget: 'vec3',
  /** The picture's width and height, and where it begins on the curve. */
  uPicture: 'vec3',
  /** How far from an open curve's ends the picture is faded in; 0 for a closed curve. */
  uFade: 'float',
  uStrips: 'float',
};

const BEND_VERT = `#version 300 es
layout(location = 0) in vec2 aPos;
uniform vec4[${CURVE_POINTS}] uCurve;
uniform vec3 uTarget;
uniform vec3 uPicture;
uniform float uFade;
uniform float uStrips;
out vec2 vUv;
/** How far across its strip a pixel is, and how wide the strip is there. */
out vec2 vAcross;
flat out float vStrip;

void main() {
  vStrip = float(gl_InstanceID);
  float side = 0.5 + 0.5 * aPos.x;
  float share = (uPicture.z + (vStrip + side) / uStrips * uPicture.x) / uTarget.z;
  float point = (uFade > 0.0 ? share : fract(share)) * ${GAPS}.0;
  int before = clamp(int(floor(point)), 0, ${GAPS - 1});
  vec4 from = uCurve[before];
  vec4 to = uCurve[before + 1];
  float gap = uTarget.z / ${GAPS}.0;

  // A cubic through both points in their directions, and straight on beyond the ends.
  float p = clamp(point - float(before), 0.0, 1.0);
  vec2 way = normalize(mix(from.zw, to.zw, p));
  vec2 at = mix(from.xy, to.xy, p * p * (3.0 - 2.0 * p));
  at += gap * p * (1.0 - p) * ((1.0 - p) * from.zw - p * to.zw);
  at += gap * (point - float(before) - p) * way;

  // Where the curve is tight, strips end just before its centre: behind it they would lie over each other.
  float turn = (from.z * to.w - from.w * to.z) / gap;
  float up = 0.5 * aPos.y * uPicture.y;
  if (up * turn < -0.95) up = -0.95 / turn;
  vAcross = vec2(side, 1.0) * (1.0 + up * turn);
  vUv = vec2(side, 0.5 + up / uPicture.y);
  at += up * vec2(way.y, -way.x);
  gl_Position = vec4(2.0 * at.x / uTarget.x - 1.0, 1.0 - 2.0 * at.y / uTarget.y, 0.0, 1.0);
}
`;

export const BEND_SHADER: Shader<keyof typeof UNIFORMS> = {
  vertex: BEND_VERT,
  fragment: `
in vec2 vAcross;
flat in float vStrip;

void main() {
  float across = (vStrip + vAcross.x / vAcross.y) / uStrips;
  float along = uPicture.z + across * uPicture.x;
  float shown = uFade > 0.0 ? smoothstep(0.0, uFade, along) * smoothstep(0.0, uFade, uTarget.z - along) : 1.0;
  outColor = texture(uTex, vec2(across, vUv.y)) * shown;
}
`,
  uniforms: UNIFORMS,
  units: { uTex: 0 },
};
