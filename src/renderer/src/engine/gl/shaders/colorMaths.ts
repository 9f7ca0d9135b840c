/** Colour functions that several shaders share. Textures hold colours multiplied by their alpha. */

export const COLOR_PART = `
float luma(vec3 c) {
  return dot(c, vec3(0.2126, 0.7152, 0.0722));
}

/** The colour with straight alpha: not multiplied by it. */
vec3 straight(vec4 pixel) {
  return pixel.a > 0.0 ? pixel.rgb / pixel.a : vec3(0.0);
}

/** The chroma of a pixel in BT.709. */
vec2 cbcr(vec3 c) {
  return vec2(dot(c, vec3(-0.1146, -0.3854, 0.5)), dot(c, vec3(0.5, -0.4542, -0.0458)));
}

vec3 toHsv(vec3 c) {
  float top = max(c.r, max(c.g, c.b));
  float span = top - min(c.r, min(c.g, c.b));
  vec3 apart = (c.gbr - c.brg) / (span + 1e-10);
  float sixths = top == c.r ? apart.r : top == c.g ? 2.0 + apart.g : 4.0 + apart.b;
  return vec3(fract(sixths / 6.0), span / (top + 1e-10), top);
}

vec3 fromHsv(vec3 hsv) {
  vec3 k = mod(vec3(5.0, 3.0, 1.0) + hsv.x * 6.0, 6.0);
  return hsv.z * (1.0 - hsv.y * clamp(min(k, 4.0 - k), 0.0, 1.0));
}

float hueApart(float a, float b) {
  float apart = abs(a - b);
  return min(apart, 1.0 - apart);
}

/** The same number from 0 to 1 for the same point. */
float random(vec2 p) {
  vec3 q = fract(p.xyx * 0.1031);
  q += dot(q, q.yzx + 33.33);
  return fract((q.x + q.y) * q.z);
}
`;
