/**
 * The shader for panels of glass. The scene behind a panel is blurred and tinted, and refracted along its bright rim.
 */

import { FREE_SHAPES } from '#shared/layers/glass.ts';
import { COLOR_PART } from './colorMaths.ts';
import { QUAD_VERTEX, type Shader } from './shader.ts';

/** Lengths are in project pixels, from the frame's centre, y downwards. */
const UNIFORMS = {
  uTex: 'sampler2D',
  /** What shows through the panel. */
  uBehind: 'sampler2D',
  /** Width and height, and how many project pixels a pixel is wide. */
  uFrame: 'vec3',
  /** The panel's centre, and half its size. */
  uBox: 'vec4',
  /** Corner radius, cosine and sine of its rotation, opacity. */
  uPlace: 'vec4',
  /** 0 a rounded box, otherwise the place in FREE_SHAPES plus 1. */
  uShape: 'int',
  /** Width of the bent rim, how far it bends, width of the light line. */
  uRim: 'vec3',
  /** Strengths of the rim's light, of the body's, of the grain, and the thickness. */
  uLook: 'vec4',
  /** The colour, and how much of it. */
  uTint: 'vec4',
  /** How much a bright view is darkened. */
  uCalm: 'float',
  /** Strength, drop, softness. */
  uShadow: 'vec3',
  /** Sine and cosine of the turn about the upright axis, then of the lean about the level one. */
  uTilt: 'vec4',
  /** The camera's distance, 0 while the panel faces it; depth of the side that a leaning panel shows. */
  uSpace: 'vec2',
};

/**
 * The outlines that aren't boxes, on a square from −1 to 1, y downwards: below 0 inside. Far from the outline their
 * values aren't distances.
 */
const OUTLINES: Record<(typeof FREE_SHAPES)[number], string> = {
  star: `
  const float POINT = 1.2566371;
  float angle = abs(mod(atan(p.x, -p.y) + 0.5 * POINT, POINT) - 0.5 * POINT);
  vec2 tip = vec2(0.0, 1.0);
  vec2 edge = 0.47 * vec2(sin(0.5 * POINT), cos(0.5 * POINT)) - tip;
  vec2 from = length(p) * vec2(sin(angle), cos(angle)) - tip;
  float away = length(from - edge * clamp(dot(from, edge) / dot(edge, edge), 0.0, 1.0));
  return edge.x * from.y - edge.y * from.x < 0.0 ? -away : away;`,
  // Half of it: a half circle, and a straight side down to the tip. Its distances are true ones, unlike those of a
  // square with two circles on it, whose rims would show inside the heart.
  heart: `
  const float R = 0.5858;
  const float CORNER = 1.41421 * R;
  vec2 q = vec2(abs(p.x), p.y - 0.0858);
  vec2 lobe = q - vec2(0.70711, -0.70711) * R;
  vec2 notch = q + vec2(0.0, CORNER);
  vec2 corner = q - vec2(CORNER, 0.0);
  vec2 side = vec2(-0.70711, 0.70711);
  float arc = lobe.x > lobe.y ? abs(length(lobe) - R) : min(length(notch), length(corner));
  float line = length(corner - side * clamp(dot(corner, side), 0.0, 2.0 * R));
  bool inside = length(lobe) < R || q.x + abs(q.y) < CORNER;
  return inside ? -min(arc, line) : min(arc, line);`,
  hex: `
  return max(abs(p.y), 0.866 * abs(p.x) + 0.5 * abs(p.y)) - 0.866;`,
  diamond: `
  return (abs(p.x) + abs(p.y) - 1.0) * 0.70711;`,
  drop: `
  vec2 q = vec2(abs(p.x), p.y);
  float ball = length(q - vec2(0.0, 0.38)) - 0.62;
  return min(ball, max(dot(q + vec2(0.0, 1.0), vec2(0.8933, -0.4493)), q.y - 0.1015));`,
  shield: `
  float down = clamp((p.y - 0.1) / 0.9, 0.0, 1.0);
  return max(abs(p.x) - 0.86 * (1.0 - down * down), abs(p.y) - 1.0);`,
  bubble: `
  float y = p.y - 0.5;
  // It begins deep in the body, so that no rim shows between them.
  float tail = max(-0.5 - y, max(-0.5 - 0.1 * y - p.x, p.x + 0.1 + 0.9 * y));
  return min(roundedBox(p + vec2(0.0, 0.225), vec2(1.0, 0.775), 0.32), tail);`,
  ring: `
  return abs(length(p) - 0.72) - 0.28;`,
};

const OUTLINE_PART = `
float roundedBox(vec2 p, vec2 size, float radius) {
  vec2 beyond = abs(p) - size + radius;
  return length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0) - radius;
}
${FREE_SHAPES.map((shape) => `float ${shape}Outline(vec2 p) {${OUTLINES[shape]}\n}`).join('\n')}

/** Project pixels from the panel's outline, roughly so for a free shape; negative inside. */
float outline(vec2 p) {
  vec2 size = uBox.zw;
  if (uShape == 0) return roundedBox(p, size, uPlace.x);
  float unit = min(size.x, size.y);
  p /= size;
${FREE_SHAPES.map((shape, i) => `  if (uShape == ${i + 1}) return unit * ${shape}Outline(p);`).join('\n')}
  return 0.0;
}
`;

const GLASS_PART = `
vec3 behind(vec2 p) {
  return texture(uBehind, 0.5 + vec2(p.x, -p.y) / uFrame.xy).rgb;
}

vec2 unturned(vec2 p) {
  return vec2(dot(p, uPlace.yz), dot(p, vec2(-uPlace.z, uPlace.y)));
}

/** The point of the panel that is seen \`p\` away from its centre, on a plane that lies \`back\` behind its face. */
vec2 onPanel(vec2 p, float back) {
  float camera = uSpace.x;
  if (camera == 0.0) return p;
  vec3 across = vec3(uTilt.y, uTilt.x * uTilt.z, -uTilt.x * uTilt.w);
  vec3 down = vec3(0.0, uTilt.w, uTilt.z);
  vec3 facing = cross(across, down);
  vec3 ray = vec3(p, -camera);
  float towards = dot(facing, ray);
  // It is seen edge on.
  if (abs(towards) < 1e-4) return vec2(1e6);
  vec3 hit = vec3(0.0, 0.0, camera) - (back + facing.z * camera) / towards * ray;
  return vec2(dot(hit, across), dot(hit, down));
}

/** The way out of a rounded box from a point inside it. */
vec2 outOfBox(vec2 p, vec2 size, float radius) {
  vec2 beyond = abs(p) - size + radius;
  vec2 way = beyond.x > beyond.y ? vec2(1.0, 0.0) : vec2(0.0, 1.0);
  if (min(beyond.x, beyond.y) > 0.0) way = normalize(beyond);
  return way * vec2(p.x < 0.0 ? -1.0 : 1.0, p.y < 0.0 ? -1.0 : 1.0);
}

/** The share of a pixel that lies inside an outline. */
float covered(float away, float pixel) {
  return 1.0 - smoothstep(-0.75 * pixel, 0.75 * pixel, away);
}

void main() {
  vec2 at = (vUv - 0.5) * vec2(1.0, -1.0) * uFrame.xy;
  vec2 seen = unturned(at - uBox.xy);
  vec2 p = onPanel(seen, 0.0);
  vec2 size = uBox.zw;
  float shorter = min(size.x, size.y);
  float opacity = uPlace.w;
  float thickness = uLook.w;
  // On a tilted panel, one pixel covers more of the panel.
  float pixel = uFrame.z;
  if (uSpace.x > 0.0) pixel = max(pixel, 0.5 * (length(dFdx(p)) + length(dFdy(p))));
  float rim = uRim.x;
  if (thickness > 0.0) rim = max(rim, min(rim * (1.0 + 0.8 * thickness), 0.5 * shorter));

  float away = outline(p);
  vec2 wayOut;
  if (uShape == 0) wayOut = outOfBox(p, size, min(max(uPlace.x, rim), shorter));
  else {
    float e = max(pixel, 1.0);
    vec2 slope = vec2(
      outline(p + vec2(e, 0.0)) - outline(p - vec2(e, 0.0)),
      outline(p + vec2(0.0, e)) - outline(p - vec2(0.0, e))
    ) / (2.0 * e);
    away /= max(length(slope), 0.35);
    wayOut = slope / max(length(slope), 1e-4);
  }
  float inside = covered(away, pixel);

  vec4 under = texture(uTex, vUv);
  if (uShadow.x > 0.0) {
    vec2 above = onPanel(unturned(at - uBox.xy - vec2(0.0, uShadow.y)), 0.0);
    float shade = 1.0 - smoothstep(-uShadow.z, uShadow.z, outline(above));
    shade *= shade * uShadow.x * 0.6 * opacity * (1.0 - inside);
    under = vec4(under.rgb * (1.0 - shade), mix(under.a, 1.0, shade));
  }
  if (uSpace.y > 0.0 && inside < 1.0) {
    float side = 0.0;
    for (int i = 1; i <= 4; i++) {
      side = max(side, covered(outline(onPanel(seen, 0.25 * float(i) * uSpace.y)), pixel));
    }
    vec3 wall = mix(0.5 * behind(at), 0.6 * uTint.rgb, 0.25 + 0.5 * uTint.a) + 0.09 * uLook.x;
    under = mix(under, vec4(clamp(wall, 0.0, 1.0), 1.0), side * (1.0 - inside) * opacity);
  }
  if (inside <= 0.0) {
    outColor = under;
    return;
  }

  float depth = max(-away, 0.0);
  float slant = 1.0 - clamp(depth / rim, 0.0, 1.0);
  slant *= slant;
  vec2 outwards = vec2(dot(wayOut, vec2(uPlace.y, -uPlace.z)), dot(wayOut, uPlace.zy));
  // The rim shows what lies further inside, with a faint fringe of colour.
  vec2 bend = -outwards * slant * uRim.y;
  vec3 c = vec3(behind(at + 0.9 * bend).r, behind(at + bend).g, behind(at + 1.1 * bend).b);

  float light = uLook.y;
  c = c * (1.0 + 0.6 * light) + 0.06 * max(light, 0.0);
  c = mix(vec3(luma(c)), c, 1.12);
  c = mix(c, uTint.rgb, uTint.a);
  c *= 1.0 - uCalm * smoothstep(0.4, 0.9, luma(c));

  // The light comes from the top left, and shows on the far corner too.
  float facing = dot(outwards, vec2(-0.6, -0.8));
  float line = 1.0 - smoothstep(0.0, uRim.z, depth);
  c += line * (0.22 + 0.78 * pow(abs(facing), 1.5)) * uLook.x * 0.85;
  c += slant * max(facing, 0.0) * uLook.x * 0.12;
  if (thickness > 0.0) {
    c += slant * facing * thickness * 0.4;
    float crease = 1.0 - smoothstep(0.0, 1.5 * uRim.z, abs(depth - rim));
    c += crease * thickness * 0.1 * (0.4 + 0.6 * max(facing, 0.0));
  }
  c += (random(floor(at) + 0.5) - 0.5) * uLook.z * 0.09;
  outColor = mix(under, vec4(clamp(c, 0.0, 1.0), 1.0), inside * opacity);
}
`;

export const GLASS_SHADER: Shader<keyof typeof UNIFORMS> = {
  vertex: QUAD_VERTEX,
  fragment: COLOR_PART + OUTLINE_PART + GLASS_PART,
  uniforms: UNIFORMS,
  units: { uTex: 0, uBehind: 1 },
};
