/** The part of the layer shader for reveals, in which a layer appears and disappears in squares. */

import { REVEAL_DIRS, type RevealDir } from '#shared/motion/anims.ts';

const from = (dir: RevealDir) => `from == ${REVEAL_DIRS.indexOf(dir)}`;

export const REVEAL_UNIFORMS = {
  /** 0 none, 1 square by square, 2 sharpening; progress; squares across and down. */
  uReveal: 'vec4',
  /** Where it starts (the place in `REVEAL_DIRS`), softness, seed. */
  uRevealLook: 'vec3',
};

export const REVEAL_PART = `
/** A layer that sharpens is read in large squares at first, which get smaller. */
vec2 samplePoint() {
  float progress = uReveal.y;
  if (uReveal.x < 1.5 || progress >= 0.98) return vUv;
  vec2 squares = min(uReveal.zw / pow(1.0 - progress, 1.6), 400.0);
  return (floor(vUv * squares) + 0.5) / squares;
}

/** When a square appears: 0 first, 1 last. */
float turn(vec2 square) {
  float chance = random(square + 17.0 * uRevealLook.z + 3.0);
  vec2 middle = (square + 0.5) / uReveal.zw;
  int from = int(uRevealLook.x + 0.5);
  float order = chance;
  if (${from('right')}) order = 1.0 - middle.x;
  if (${from('left')}) order = middle.x;
  if (${from('center')}) order = min(1.0, 1.4142 * distance(middle, vec2(0.5)));
  if (${from('top')}) order = 1.0 - middle.y;
  if (${from('bottom')}) order = middle.y;
  return mix(order, chance, 0.3);
}

float revealAlpha() {
  float progress = uReveal.y;
  if (uReveal.x < 0.5) return 1.0;
  if (uReveal.x > 1.5) return clamp(4.0 * progress, 0.0, 1.0);
  float soft = 0.004 + 0.35 * uRevealLook.y;
  return clamp((progress * (1.0 + soft) - turn(floor(vUv * uReveal.zw))) / soft, 0.0, 1.0);
}
`;
