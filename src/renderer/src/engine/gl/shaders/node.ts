/**
 * The part of the layer shader for colour nodes: their selection, and how the corrected colour is mixed with the
 * picture.
 */

import { BLEND_MODES } from '#shared/color/grade.ts';

/** The bits of `uSelect`. */
export const SELECTION_BIT = { key: 1, shape: 2, matte: 4 };
export const SHAPE_NUMBER = { ellipse: 1, rect: 2, linear: 3 };

/** `uMix` of a node in a layer group is this number plus the index of its blend mode in `BLEND_MODES`. */
const STACKED = 2;

export const NODE_UNIFORMS = {
  /** Strength inside the selection. */
  uAmount: 'float',
  /** Shows the selection in place of the correction. */
  uView: 'bool',
  /** The parts of the selection: a sum of `SELECTION_BIT`. */
  uSelect: 'int',
  uInvert: 'bool',
  /** Hue, half its width, its softness, and the radius over which pixels are averaged against compression noise. */
  uKeyHue: 'vec4',
  /** Lowest and highest saturation, lowest and highest luma. */
  uKeyRange: 'vec4',
  /** Softness of both ranges. */
  uKeySoft: 'float',
  uShape: 'int',
  /** Centre and half size, in pixels from the picture's centre, y downwards. */
  uShapeBox: 'vec4',
  /** Cosine and sine of its rotation, and the feather in pixels. */
  uShapeEdge: 'vec3',
  uMatte: 'sampler2D',
  uMatteLevels: 'vec4',
  uMatteTexel: 'vec2',
  /** Draws the selection instead of the picture, for other nodes to use. */
  uKeepSelection: 'bool',
  /** The selection of another node limits this one: 1 as it is, -1 inverted, 0 without one. */
  uTaken: 'int',
  uTakenFrom: 'sampler2D',
  /** 0 for a single node, 1 in a parallel group, 2 or more in a layer group. */
  uMix: 'int',
  /** The result of the earlier nodes of the group. */
  uUnder: 'sampler2D',
};

export const NODE_PART = `
float inRange(float x, float low, float high, float soft) {
  float t = max(soft, 1e-4);
  return smoothstep(low - t, low, x) * (1.0 - smoothstep(high, high + t, x));
}

float keySelection(vec3 c, vec2 at) {
  float steady = uKeyHue.w;
  if (steady > 0.0) {
    vec2 across = vec2(uTexel.x * steady, 0.0);
    vec2 up = vec2(0.0, uTexel.y * steady);
    c = (c + straight(texture(uTex, at - across)) + straight(texture(uTex, at + across))
      + straight(texture(uTex, at - up)) + straight(texture(uTex, at + up))) / 5.0;
  }
  vec3 hsv = toHsv(clamp(c, 0.0, 1.0));
  float hue = 1.0 - smoothstep(uKeyHue.y, uKeyHue.y + max(uKeyHue.z, 1e-4), hueApart(hsv.x, uKeyHue.x));
  return hue * inRange(hsv.y, uKeyRange.x, uKeyRange.y, uKeySoft) * inRange(luma(c), uKeyRange.z, uKeyRange.w, uKeySoft);
}

float shapeSelection(vec2 at) {
  vec2 p = vec2(at.x - 0.5, 0.5 - at.y) / uTexel - uShapeBox.xy;
  vec2 q = vec2(dot(p, uShapeEdge.xy), dot(p, vec2(-uShapeEdge.y, uShapeEdge.x)));
  vec2 size = uShapeBox.zw;
  float feather = max(uShapeEdge.z, 0.75);
  float outside = q.y;
  if (uShape == ${SHAPE_NUMBER.ellipse}) outside = (length(q / size) - 1.0) * min(size.x, size.y);
  if (uShape == ${SHAPE_NUMBER.rect}) {
    vec2 past = abs(q) - size;
    outside = length(max(past, 0.0)) + min(max(past.x, past.y), 0.0);
  }
  return 1.0 - smoothstep(-feather, feather, outside);
}

/** How much of the correction a pixel gets, 0 to 1. */
float selection(vec3 c, vec2 at) {
  float m = 1.0;
  if (uSelect != 0) {
    if ((uSelect & ${SELECTION_BIT.key}) != 0) m *= keySelection(c, at);
    if ((uSelect & ${SELECTION_BIT.shape}) != 0) m *= shapeSelection(at);
    if ((uSelect & ${SELECTION_BIT.matte}) != 0) m *= matteAt(uMatte, at, uMatteTexel, uMatteLevels);
    if (uInvert) m = 1.0 - m;
  }
  if (uTaken != 0) {
    float taken = texture(uTakenFrom, at).r;
    m *= uTaken > 0 ? taken : 1.0 - taken;
  }
  return m;
}

vec3 blended(vec3 under, vec3 over) {
  int blend = uMix - ${STACKED};
  if (blend == ${BLEND_MODES.indexOf('add')}) return under + over;
  if (blend == ${BLEND_MODES.indexOf('multiply')}) return under * over;
  vec3 a = clamp(under, 0.0, 1.0);
  vec3 b = clamp(over, 0.0, 1.0);
  vec3 screened = 1.0 - (1.0 - a) * (1.0 - b);
  if (blend == ${BLEND_MODES.indexOf('screen')}) return screened;
  if (blend == ${BLEND_MODES.indexOf('overlay')}) {
    return mix(2.0 * a * b, 1.0 - 2.0 * (1.0 - a) * (1.0 - b), step(0.5, a));
  }
  if (blend == ${BLEND_MODES.indexOf('soft')}) return (1.0 - 2.0 * b) * a * a + 2.0 * a * b;
  return over;
}

/** The selection uses the original pixel, the correction the smoothed and sharpened one. */
vec3 throughNode(vec3 before, vec3 source, vec2 at, float strength) {
  float m = selection(before, at);
  if (uView) return mix(vec3(0.22 * luma(before) + 0.05), before, m);
  vec3 after = corrected(source, at);
  if (uMix == 0) return mix(before, after, m * strength);
  vec3 under = straight(texture(uUnder, at));
  if (uMix == 1) return under + (after - before) * m * strength;
  return mix(under, blended(under, after), m * strength);
}
`;
