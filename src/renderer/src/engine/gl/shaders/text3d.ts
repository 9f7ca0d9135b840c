/**
 * The shader for 3D titles. The distance field of a text is extruded to solid letters, which are drawn by ray marching:
 * the ray of each pixel is followed until it hits a letter.
 */

import { MATERIALS_3D } from '#shared/layers/text3d.ts';
import { COLOR_PART } from './colorMaths.ts';
import { QUAD_VERTEX, type Shader } from './shader.ts';

/** Lengths are in project pixels. In space, x is to the right, y down, and z towards the viewer. */
const UNIFORMS = {
  uTex: 'sampler2D',
  /** How far each point lies from the letters' outline, in pixels of the field; negative inside. */
  uField: 'sampler2D',
  /** Width and height, and how many project pixels a pixel is wide. */
  uFrame: 'vec3',
  uCentre: 'vec2',
  /** Half the size of the text, half the letters' thickness, and how far their edges are rounded. */
  uSolid: 'vec4',
  /** Project pixels for each pixel of the field. */
  uFieldScale: 'float',
  /** From the letters to the frame. */
  uPose: 'mat3',
  /** The camera's distance, opacity, seconds into the clip. */
  uView: 'vec3',
  /** Towards the lamp, and its power. */
  uLamp: 'vec4',
  uShadow: 'float',
  /** The place in MATERIALS_3D. */
  uMaterial: 'int',
  uColor: 'vec3',
};

const is = (material: (typeof MATERIALS_3D)[number]) => `uMaterial == ${MATERIALS_3D.indexOf(material)}`;

const SOLID_PART = `
/** How far a point of the text's plane lies from the letters. */
float letters(vec2 p) {
  vec2 inBox = clamp(p, -uSolid.xy, uSolid.xy);
  vec2 at = 0.5 + 0.5 * vec2(inBox.x, -inBox.y) / uSolid.xy;
  // Reads that choose their own mipmap level don't work in loops on every GPU.
  return textureLod(uField, at, 0.0).r * uFieldScale + distance(p, inBox);
}

float solid(vec3 p) {
  vec2 beyond = vec2(letters(p.xy), abs(p.z) - uSolid.z) + uSolid.w;
  return min(max(beyond.x, beyond.y), 0.0) + length(max(beyond, 0.0)) - uSolid.w;
}

/** How much of the pixel the letters cover, and how far along the ray it meets them, or passes closest. */
vec2 follow(vec3 from, vec3 ray, float pixel) {
  vec3 box = vec3(uSolid.xyz + 1.0);
  vec3 one = (-box - from) / ray;
  vec3 other = (box - from) / ray;
  vec3 near = min(one, other);
  vec3 far = max(one, other);
  float t = max(max(near.x, near.y), max(near.z, 0.0));
  float end = min(far.x, min(far.y, far.z));
  vec2 closest = vec2(1e6, t);
  for (int i = 0; i < 96 && t < end; i++) {
    float away = solid(from + ray * t);
    if (away < closest.x) closest = vec2(away, t);
    if (away < 0.2 * pixel) return vec2(1.0, t);
    t += max(0.9 * away, 0.15 * pixel);
  }
  return vec2(clamp(1.0 - closest.x / pixel, 0.0, 1.0), closest.y);
}

vec3 normalAt(vec3 p, float step) {
  const vec2 K = vec2(1.0, -1.0);
  vec3 n = normalize(
    K.xyy * solid(p + step * K.xyy) + K.yyx * solid(p + step * K.yyx) +
    K.yxy * solid(p + step * K.yxy) + K.xxx * solid(p + step * K.xxx)
  );
  // Flat faces bulge a little, so that light travels over them.
  return normalize(n + vec3(0.22 * abs(n.z) * p.xy / uSolid.xy, 0.0));
}
`;

const MATERIAL_PART = `
/** What a shiny surface mirrors in a direction: sky and ground with a sharp horizon, and the lamp. */
vec3 room(vec3 way) {
  vec3 sky = mix(vec3(0.96, 0.97, 1.0), vec3(0.30, 0.46, 0.80), smoothstep(0.0, 0.85, -way.y));
  vec3 ground = mix(vec3(0.06, 0.05, 0.05), vec3(0.50, 0.45, 0.40), smoothstep(0.0, 0.9, way.y));
  vec3 lamp = vec3(1.0, 0.97, 0.92) * 2.0 * uLamp.w * pow(max(dot(way, uLamp.xyz), 0.0), 18.0);
  return mix(ground, sky, smoothstep(-0.03, 0.03, -way.y)) + lamp;
}

/** \`keep\` is how much of the room's own colours a metal shows. */
vec3 metal(vec3 color, float keep, vec3 mirrored, float facing) {
  vec3 c = room(mirrored) * 1.08 + 0.03;
  return mix(vec3(luma(c)), c, keep) * mix(color, vec3(1.0), pow(1.0 - facing, 5.0));
}

/** The surface at \`p\` with the normal \`n\`, both as the letters stand in the frame. */
vec3 surface(vec3 p, vec3 n, vec3 toViewer) {
  vec3 mirrored = reflect(-toViewer, n);
  float facing = max(dot(n, toViewer), 0.0);
  float spark = uLamp.w * pow(max(dot(n, normalize(uLamp.xyz + toViewer)), 0.0), 60.0);
  if (${is('gold')}) return metal(vec3(1.0, 0.76, 0.32), 0.25, mirrored, facing) + 0.5 * spark;
  if (${is('silver')}) return metal(vec3(0.93, 0.94, 0.96), 0.15, mirrored, facing) + 0.5 * spark;
  if (${is('chrome')}) return metal(vec3(0.97), 1.0, mirrored, facing) + 0.6 * spark;
  if (${is('rose')}) return metal(vec3(0.98, 0.67, 0.62), 0.2, mirrored, facing) + 0.5 * spark;
  if (${is('glass')}) {
    vec2 bend = -n.xy * (1.0 - abs(n.z)) * 0.25 * uSolid.y;
    vec3 through = texture(uTex, vUv + vec2(bend.x, -bend.y) / uFrame.xy).rgb;
    float shine = 0.06 + 0.94 * pow(1.0 - facing, 4.0);
    return through * mix(vec3(1.0), uColor, 0.4) * 0.94 + room(mirrored) * shine * 0.85 + 1.3 * spark;
  }
  if (${is('holo')}) {
    float hue = 1.3 * dot(n, vec3(0.9, 0.55, 0.3)) + dot(p.xy / uSolid.xy, vec2(0.3, 0.15)) + 0.12 * uView.z;
    vec3 rainbow = 0.55 + 0.45 * cos(6.2832 * (hue + vec3(0.0, 0.33, 0.67)));
    return rainbow * (0.5 + 0.7 * luma(room(mirrored))) + 0.8 * spark;
  }
  if (${is('neon')}) return mix(uColor, vec3(1.0), 0.5 + 0.35 * facing) * 1.1;
  float lit = 0.26 + 0.24 * (0.5 - 0.5 * n.y) + 0.78 * max(dot(n, uLamp.xyz), 0.0) * uLamp.w;
  return uColor * lit + 0.16 * spark;
}
`;

const MAIN_PART = `
void main() {
  float pixel = uFrame.z;
  float camera = uView.x;
  float opacity = uView.y;
  vec2 at = (vUv - 0.5) * vec2(1.0, -1.0) * uFrame.xy - uCentre;
  vec3 ray = normalize(vec3(at, -camera));
  // Instead of turning the letters, the camera is moved around them.
  vec3 from = vec3(0.0, 0.0, camera) * uPose;
  vec3 way = ray * uPose;
  way = mix(way, vec3(1e-5), lessThan(abs(way), vec3(1e-5)));
  vec3 lamp = uLamp.xyz * uPose;

  vec4 under = texture(uTex, vUv);
  vec2 hit = follow(from, way, pixel);
  float cover = hit.x;
  float toBack = (-uSolid.z - from.z) / way.z;
  if (uShadow > 0.0 && toBack > 0.0) {
    vec2 p = (from + way * toBack).xy + lamp.xy * (1.2 * uSolid.z + 0.05 * uSolid.y);
    float soft = 0.07 * uSolid.y + 0.5 * uSolid.z + 1.0;
    float shade = 1.0 - smoothstep(-soft, soft, letters(p));
    shade *= shade * uShadow * 0.6 * opacity * (1.0 - cover);
    under = vec4(under.rgb * (1.0 - shade), mix(under.a, 1.0, shade));
  }
  float toMiddle = -from.z / way.z;
  if (${is('neon')} && toMiddle > 0.0) {
    float away = max(letters((from + way * toMiddle).xy), 0.0);
    float glow = 0.6 * exp(-away / (0.08 * uSolid.y + 2.0)) + 0.14 * exp(-away / (0.28 * uSolid.y + 2.0));
    vec3 halo = uColor * glow * opacity * (1.0 - cover);
    under += vec4(halo, max(halo.r, max(halo.g, halo.b)));
  }
  outColor = vec4(under.rgb, min(under.a, 1.0));
  if (cover <= 0.0) return;

  vec3 p = from + way * hit.y;
  // The step is wider than a pixel of the field. Otherwise its pixels would be visible as facets.
  vec3 n = uPose * normalAt(p, max(pixel, 1.6 * uFieldScale));
  // Surfaces that are seen from the side would flicker from pixel to pixel.
  n = normalize(n - ray * max(0.0, 0.3 + dot(n, ray)));
  vec4 c = vec4(clamp(surface(p, n, -ray), 0.0, 1.0), 1.0);
  outColor = mix(outColor, c, cover * opacity);
}
`;

export const TEXT3D_SHADER: Shader<keyof typeof UNIFORMS> = {
  vertex: QUAD_VERTEX,
  fragment: COLOR_PART + SOLID_PART + MATERIAL_PART + MAIN_PART,
  uniforms: UNIFORMS,
  units: { uTex: 0, uField: 1 },
};
