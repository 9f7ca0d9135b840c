/**
 * The shader for face retouch. It moves the pixels around the eyes, nose and jaw, and recolours eyes, teeth and lips.
 */

import { COLOR_PART } from './colorMaths.ts';
import { QUAD_VERTEX, type Shader } from './shader.ts';

/** Regions of the face are centre and half size, in shares of the picture, y upwards. */
const UNIFORMS = {
  uTex: 'sampler2D',
  /** The picture's width divided by its height. */
  uAspect: 'float',
  uFace: 'vec4',
  uEyeL: 'vec4',
  uEyeR: 'vec4',
  uLips: 'vec4',
  /** Between the lips. */
  uInner: 'vec4',
  uNose: 'vec4',
  /** A point on each side. */
  uJaw: 'vec4',
  /** How much: larger eyes, smaller nose, slimmer jaw. */
  uShape: 'vec3',
  /** How much: brighter eyes, whiter teeth, coloured lips. */
  uPaint: 'vec3',
  uLipColor: 'vec3',
};

const RETOUCH_PART = `
/** Converts a point to a space in which x and y have the same unit: the picture's height. */
vec2 even(vec2 p) {
  return vec2(p.x * uAspect, p.y);
}

float radiusOf(vec4 region) {
  return max(region.z * uAspect, region.w);
}

/** 1 at the centre of a circle, and softly down to 0 at its edge. */
float fall(vec2 p, vec2 centre, float radius) {
  float away = min(distance(p, centre) / max(radius, 1e-5), 1.0);
  float left = 1.0 - away * away;
  return left * left;
}

/** Enlarges what is around a region's centre, or makes it smaller with a negative amount. */
vec2 bulge(vec2 p, vec4 region, float reach, float amount) {
  vec2 centre = even(region.xy);
  return p - (p - centre) * amount * fall(p, centre, reach * radiusOf(region));
}

vec2 pullIn(vec2 p, vec2 own, vec2 side) {
  float halfFace = uFace.z * uAspect;
  float way = even(side).x < even(uFace.xy).x ? -1.0 : 1.0;
  return p + vec2(way * uShape.z * 0.07 * halfFace * fall(own, even(side), 0.6 * halfFace), 0.0);
}

/** Below 1 inside a region's oval. */
float oval(vec2 p, vec4 region, float grow) {
  return length((p - even(region.xy)) / (vec2(region.z * uAspect, region.w) * grow + 1e-5));
}

void main() {
  vec2 own = even(vUv);
  vec2 p = bulge(own, uEyeL, 2.6, 0.3 * uShape.x);
  p = bulge(p, uEyeR, 2.6, 0.3 * uShape.x);
  p = bulge(p, uNose, 1.8, -0.3 * uShape.y);
  p = pullIn(pullIn(p, own, uJaw.xy), own, uJaw.zw);

  vec4 pixel = texture(uTex, vec2(p.x / uAspect, p.y));
  vec3 c = straight(pixel);
  float light = luma(c);

  float grow = 1.3 + 0.35 * uShape.x;
  float eyes = 1.0 - smoothstep(0.55, 1.2, min(oval(own, uEyeL, grow), oval(own, uEyeR, grow)));
  c = mix(c, clamp((c - 0.5) * 1.12 + 0.58, 0.0, 1.0), eyes * uPaint.x);

  float between = oval(own, uInner, 1.0);
  float teeth = (1.0 - smoothstep(0.6, 1.1, between)) * smoothstep(0.28, 0.5, light);
  c = mix(c, vec3(min(1.0, 1.12 * light + 0.04)), 0.85 * teeth * uPaint.y);

  // A veil, a mask or a beard over the lips isn't as red as they are.
  float red = smoothstep(0.03, 0.12, c.r - c.g) * (1.0 - smoothstep(0.0, 0.1, c.g - c.b - 0.06));
  float open = uInner.w >= 0.002 ? 1.0 - smoothstep(0.8, 1.1, between) : 0.0;
  float lips = (1.0 - smoothstep(0.65, 1.05, oval(own, uLips, 1.02))) * red * (1.0 - open);
  c = mix(c, clamp(uLipColor * (0.45 + 1.25 * light), 0.0, 1.0), 0.6 * lips * uPaint.z);
  outColor = vec4(c * pixel.a, pixel.a);
}
`;

export const RETOUCH_SHADER: Shader<keyof typeof UNIFORMS> = {
  vertex: QUAD_VERTEX,
  fragment: COLOR_PART + RETOUCH_PART,
  uniforms: UNIFORMS,
  units: { uTex: 0 },
};
