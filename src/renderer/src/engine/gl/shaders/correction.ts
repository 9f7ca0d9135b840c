/**
 * The part of the layer shader that corrects colours, as one node of a grade does, and smooths and sharpens before
 * that.
 */

import { CURVE_SAMPLES } from '#shared/color/curves.ts';
import { HSL_BANDS } from '#shared/color/grade.ts';

/**
 * One count sizes the uHsl array, the BAND_HUES constant and the loop in throughBands, so the
 * three can't drift apart. Entry i of uHsl is paired with entry i of HSL_BANDS, so values must be
 * uploaded in that order.
 */
const BANDS = HSL_BANDS.length;
/**
 * Degrees become shares of a full turn, the unit in which toHsv returns a hue: 120 becomes
 * 0.333333. The fixed decimals also make a hue of 0 a float literal, 0.000000, because GLSL ES
 * doesn't turn integers into floats by itself.
 */
const BAND_HUES = HSL_BANDS.map(({ hue }) => (hue / 360).toFixed(6)).join(', ');

/**
 * Zeros in uBasic, uTones, uBalance and uFinish leave a colour within 0 to 1 as it is, while
 * wheels, bands, curves and LUT are skipped by their flags. Some values are divisors and must not
 * be 0 when their step runs: each part of uGamma, the points in uLutLook.x, and uTexel.y when
 * softening. In uCurves, red, green and blue hold a curve per channel, and alpha holds one that is
 * applied to all three afterwards.
 */
export const CORRECTION_UNIFORMS = {
  /** Exposure, contrast, saturation, vibrance. */
  uBasic: 'vec4',
  /** Highlights, shadows, whites, blacks. */
  uTones: 'vec4',
  /** Temperature, tint, brilliance, fade. */
  uBalance: 'vec4',
  /** Vignette, sharpen, grain, and the seed that moves the grain. */
  uFinish: 'vec4',
  uSoften: 'float',
  /** The size of one pixel of the picture. */
  uTexel: 'vec2',
  uUseWheels: 'bool',
  uLift: 'vec3',
  uGamma: 'vec3',
  uGain: 'vec3',
  uOffset: 'vec3',
  uUseHsl: 'bool',
  /** Hue, saturation and lightness of each band. */
  uHsl: `vec3[${BANDS}]`,
  uUseCurves: 'bool',
  uCurves: 'sampler2D',
  uUseLut: 'bool',
  uLut: 'sampler3D',
  /** Points per axis, and strength. */
  uLutLook: 'vec2',
  uLutFirst: 'bool',
};

/**
 * This text calls luma, toHsv, fromHsv, hueApart and random and reads uTex, so those must be
 * declared before it. In corrected, negatives are cut off before withLight, since pow is undefined
 * for them. Vignette and grain come last, so a LUT never alters them. LUT and curve lookups aim at
 * texel centres: with 33 points, 0 reads at 0.5/33 and 1 at 32.5/33. A band fades out 0.125 of a
 * turn (45 degrees) from its hue, and near-greys are spared because their hue is unstable. In
 * softened, a neighbour that differs by 0.1 in each channel weighs exp(-2.7), about 0.07.
 */
export const CORRECTION_PART = `
const float BAND_HUES[${BANDS}] = float[${BANDS}](${BAND_HUES});

vec3 throughLut(vec3 c) {
  float points = uLutLook.x;
  vec3 at = (clamp(c, 0.0, 1.0) * (points - 1.0) + 0.5) / points;
  return mix(c, texture(uLut, at).rgb, uLutLook.y);
}

vec3 throughWheels(vec3 c) {
  c = c * uGain + uLift * (1.0 - c);
  return pow(max(c + uOffset, 0.0), 1.0 / uGamma);
}

/** White balance and exposure work on linear light. */
vec3 withLight(vec3 c) {
  float temp = uBalance.x;
  float tint = uBalance.y;
  float exposure = uBasic.x;
  vec3 balance = vec3(1.0 + 0.25 * temp, 1.0 - 0.2 * tint, 1.0 - 0.25 * temp);
  vec3 light = pow(c, vec3(2.2)) * balance / luma(balance) * exp2(2.0 * exposure);
  return pow(light, vec3(1.0 / 2.2));
}

/** How much the tone ranges add to a pixel of this luma. */
float toneLift(float y) {
  float dark = (1.0 - y) * (1.0 - y);
  float bright = y * y;
  float middle = 4.0 * y * (1.0 - y);
  return middle * (0.28 * (uTones.y * dark + uTones.x * bright) + 0.16 * uBalance.z)
    + 0.22 * (uTones.z * bright + uTones.w * dark);
}

vec3 throughBands(vec3 c) {
  vec3 hsv = toHsv(clamp(c, 0.0, 1.0));
  vec3 shift = vec3(0.0);
  for (int i = 0; i < ${BANDS}; i++) {
    shift += uHsl[i] * (1.0 - smoothstep(0.0, 0.125, hueApart(hsv.x, BAND_HUES[i])));
  }
  shift *= smoothstep(0.03, 0.2, hsv.y);
  hsv.x = fract(hsv.x + shift.x / 12.0);
  hsv.y = clamp(hsv.y * (1.0 + shift.y), 0.0, 1.0);
  return fromHsv(hsv) * (1.0 + 0.5 * shift.z);
}

vec2 onStrip(float value) {
  return vec2((clamp(value, 0.0, 1.0) * ${CURVE_SAMPLES - 1}.0 + 0.5) / ${CURVE_SAMPLES}.0, 0.5);
}

vec3 throughCurves(vec3 c) {
  c = vec3(texture(uCurves, onStrip(c.r)).r, texture(uCurves, onStrip(c.g)).g, texture(uCurves, onStrip(c.b)).b);
  return vec3(texture(uCurves, onStrip(c.r)).a, texture(uCurves, onStrip(c.g)).a, texture(uCurves, onStrip(c.b)).a);
}

vec3 corrected(vec3 c, vec2 at) {
  if (uUseLut && uLutFirst) c = throughLut(c);
  if (uUseWheels) c = throughWheels(c);
  c = max(c, 0.0);
  if (uBasic.x != 0.0 || uBalance.x != 0.0 || uBalance.y != 0.0) c = withLight(c);
  c = (c - 0.5) * (1.0 + uBasic.y) + 0.5;
  c += toneLift(clamp(luma(c), 0.0, 1.0));
  float chroma = max(c.r, max(c.g, c.b)) - min(c.r, min(c.g, c.b));
  c = mix(vec3(luma(c)), c, 1.0 + uBasic.w * (1.0 - clamp(chroma, 0.0, 1.0)));
  c = mix(vec3(luma(c)), c, 1.0 + uBasic.z);
  if (uUseHsl) c = throughBands(c);
  if (uUseCurves) c = throughCurves(c);
  c = clamp(c, 0.0, 1.0);
  if (uUseLut && !uLutFirst) c = throughLut(c);
  c = mix(c, 0.72 * c + 0.17, uBalance.w);
  if (uFinish.x != 0.0) {
    c *= 1.0 - 0.85 * uFinish.x * smoothstep(0.35, 1.0, 1.4142 * distance(at, vec2(0.5)));
  }
  if (uFinish.z > 0.0) {
    c += (random(at / max(uTexel, 1e-5) + uFinish.w) - 0.5) * 0.16 * uFinish.z;
  }
  return clamp(c, 0.0, 1.0);
}

/** Blends in neighbours of a close colour only, so that real edges stay sharp. */
vec3 softened(vec3 own, vec2 at) {
  vec2 reach = (0.004 + 0.01 * uSoften) * vec2(uTexel.x / uTexel.y, 1.0);
  vec3 sum = own;
  float weights = 1.0;
  for (int i = 0; i < 20; i++) {
    float angle = float(i) * 2.39996;
    vec2 off = vec2(cos(angle), sin(angle)) * sqrt((float(i) + 0.5) / 20.0) * reach;
    vec3 other = texture(uTex, at + off).rgb;
    vec3 apart = other - own;
    float weight = exp(-90.0 * dot(apart, apart));
    sum += other * weight;
    weights += weight;
  }
  return mix(own, sum / weights, min(1.0, 0.35 + uSoften));
}

bool refines() {
  return uSoften > 0.0 || uFinish.y > 0.0;
}

/** The picture at a point, smoothed and sharpened. */
vec4 refined(vec4 pixel, vec2 at) {
  vec3 c = pixel.rgb;
  if (uSoften > 0.0) c = softened(c, at);
  if (uFinish.y > 0.0) {
    vec2 across = vec2(uTexel.x, 0.0);
    vec2 up = vec2(0.0, uTexel.y);
    vec3 around = texture(uTex, at - across).rgb + texture(uTex, at + across).rgb
      + texture(uTex, at - up).rgb + texture(uTex, at + up).rgb;
    c += (c - around * 0.25) * 1.6 * uFinish.y;
  }
  return vec4(c, pixel.a);
}
`;
