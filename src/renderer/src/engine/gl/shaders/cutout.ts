/**
 * The part of the layer shader that removes a background: by a subject matte with clean edges, or by a chroma key. It
 * also draws flashes in the shape of the subject.
 */

export const CUTOUT_UNIFORMS = {
  uUseCut: 'bool',
  uCut: 'sampler2D',
  /** Black and white point, blur radius in matte pixels, and 1 to keep the background instead. */
  uCutLevels: 'vec4',
  uCutTexel: 'vec2',
  /** The plain colour that was behind the subject, and 1 when there is one. */
  uCutBackground: 'vec4',
  /** Edge pixels take their colour from this many matte pixels further inside. */
  uCutInward: 'float',
  uUseChroma: 'bool',
  /** The layer before any colour work. */
  uChromaSource: 'sampler2D',
  /** The screen's Cb and Cr, the distance at which the edge starts, and its width. */
  uChromaKey: 'vec4',
  /** Spill removal, and the screen's strongest channel: 1 to 3, 0 none. */
  uChromaSpill: 'vec2',
  /** The key is averaged over this many pixels, against noise; and the size of one pixel. */
  uChromaSteady: 'float',
  uPictureTexel: 'vec2',
  /** Shows the matte of the key: white where the picture stays. */
  uChromaView: 'bool',
  uUseFlash: 'bool',
  /** Its colour, and the width of a line around the subject; 0 fills the subject. */
  uFlash: 'vec4',
};

export const MATTE_PART = `
/** Levels: black point, white point, blur radius in matte pixels. */
float matteAt(sampler2D map, vec2 at, vec2 texel, vec4 levels) {
  float m = texture(map, at).r;
  if (levels.z > 0.0) {
    vec2 r = texel * levels.z;
    float sides = texture(map, at + vec2(r.x, 0.0)).r + texture(map, at - vec2(r.x, 0.0)).r
      + texture(map, at + vec2(0.0, r.y)).r + texture(map, at - vec2(0.0, r.y)).r;
    float corners = texture(map, at + r).r + texture(map, at - r).r
      + texture(map, at + vec2(r.x, -r.y)).r + texture(map, at + vec2(-r.x, r.y)).r;
    m = 0.25 * m + 0.125 * sides + 0.0625 * corners;
  }
  return clamp((m - levels.x) / max(levels.y - levels.x, 1e-4), 0.0, 1.0);
}
`;

export const CUTOUT_PART = `
bool keepsBackground() {
  return uCutLevels.w > 0.5;
}

float cutAlpha(vec2 at) {
  if (!uUseCut) return 1.0;
  float m = matteAt(uCut, at, uCutTexel, uCutLevels);
  return keepsBackground() ? 1.0 - m : m;
}

float rawCut(vec2 at) {
  float m = texture(uCut, at).r;
  return keepsBackground() ? 1.0 - m : m;
}

/** An edge pixel's colour is taken from further inside the subject, so that no rim of the old background is left. */
vec3 fromInside(vec3 c, float alpha, vec2 at) {
  vec2 x = vec2(2.0 * uCutTexel.x, 0.0);
  vec2 y = vec2(0.0, 2.0 * uCutTexel.y);
  vec2 slope = vec2(rawCut(at + x) - rawCut(at - x), rawCut(at + y) - rawCut(at - y));
  if (length(slope) < 1e-3) return c;
  vec2 inward = normalize(slope) * uCutTexel * uCutInward;
  bool further = rawCut(at + 2.0 * inward) > rawCut(at + inward) + 0.02;
  vec4 inner = texture(uTex, at + inward * (further ? 2.0 : 1.0));
  return mix(inner.a > 0.0 ? straight(inner) : c, c, alpha * alpha);
}

vec3 cleanEdge(vec3 c, float alpha, vec2 at) {
  if (!uUseCut || alpha <= 0.0 || alpha >= 1.0) return c;
  if (uCutBackground.a > 0.5) return clamp((c - (1.0 - alpha) * uCutBackground.rgb) / alpha, 0.0, 1.0);
  return uCutInward > 0.0 ? fromInside(c, alpha, at) : c;
}

/** The key uses chroma only, not luma, so that it also removes the shadows and folds of the screen. */
float chromaAlpha(vec2 at) {
  if (!uUseChroma) return 1.0;
  vec2 x = vec2(uPictureTexel.x * uChromaSteady, 0.0);
  vec2 y = vec2(0.0, uPictureTexel.y * uChromaSteady);
  vec3 c = 2.0 * straight(texture(uChromaSource, at))
    + straight(texture(uChromaSource, at - x)) + straight(texture(uChromaSource, at + x))
    + straight(texture(uChromaSource, at - y)) + straight(texture(uChromaSource, at + y));
  float apart = distance(cbcr(c / 6.0), uChromaKey.xy);
  return smoothstep(uChromaKey.z, uChromaKey.z + max(uChromaKey.w, 1e-4), apart);
}

vec3 withoutSpill(vec3 c) {
  if (!uUseChroma || uChromaSpill.x <= 0.0) return c;
  int channel = int(uChromaSpill.y + 0.5);
  float y = luma(c);
  vec3 clean = c;
  if (channel == 1) clean.r = min(c.r, 0.5 * (c.g + c.b));
  if (channel == 2) clean.g = min(c.g, 0.5 * (c.r + c.b));
  if (channel == 3) clean.b = min(c.b, 0.5 * (c.r + c.g));
  if (channel == 0) {
    float strength = length(uChromaKey.xy);
    if (strength < 1e-4) return c;
    vec2 screen = uChromaKey.xy / strength;
    vec2 own = cbcr(c);
    float along = dot(own, screen);
    if (along <= 0.0) return c;
    own -= along * screen;
    clean = y + vec3(1.5748 * own.y, -0.1873 * own.x - 0.4681 * own.y, 1.8556 * own.x);
  }
  clean = mix(c, clean, uChromaSpill.x);
  return clamp(clean + y - luma(clean), 0.0, 1.0);
}

float subject(vec2 at) {
  return cutAlpha(at) * chromaAlpha(at) * texture(uTex, at).a;
}

float flashShape(vec2 at) {
  float own = subject(at);
  if (uFlash.a <= 0.0) return own;
  vec2 reach = (uUseCut ? uCutTexel : uPictureTexel) * uFlash.a;
  float grown = own;
  for (int i = 0; i < 16; i++) {
    float angle = float(i) * 0.392699;
    vec2 off = vec2(cos(angle), sin(angle)) * reach;
    grown = max(grown, max(subject(at + off), subject(at + 0.5 * off)));
  }
  return clamp(grown - own, 0.0, 1.0);
}
`;
