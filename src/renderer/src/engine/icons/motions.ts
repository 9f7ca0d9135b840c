/** The motions of icons: how a part, or the whole icon, moves through a loop. */

import type { IconMotion } from '#shared/layers/icon.ts';
import { easeInOut, easeOut } from '#shared/motion/easing.ts';
import { clamp01 } from '#shared/numbers.ts';

/** Lengths are in units of the icon's grid, y downwards; turns in degrees, clockwise. */
export type PartState = {
  dx: number;
  dy: number;
  rot: number;
  sx: number;
  sy: number;
  alpha: number;
  /** The share of the line that is drawn, 0 to 1. */
  draw: number;
};

export const REST: Readonly<PartState> = { dx: 0, dy: 0, rot: 0, sx: 1, sy: 1, alpha: 1, draw: 1 };

/**
 * The point about which something turns: on the grid, or on the box of what moves. "icon…" is on the box of the whole
 * icon.
 */
export type IconPivot = [x: number, y: number] | 'center' | 'top' | 'bottom' | 'icon' | 'iconTop' | 'iconBottom';

export type PartMotion = {
  prim: Primitive;
  pivot?: IconPivot;
  /** Delays the motion, so that parts with the same one move one after another. */
  i?: number;
  /** A line that draws itself starts at its end. */
  fromEnd?: true;
};

const { sin, cos, abs, max, PI } = Math;

const wrap = (x: number) => x - Math.floor(x);
/** A bell curve of this width, with a height of 1 at `c`. */
const bump = (u: number, c: number, width: number) => Math.exp(-((u - c) ** 2) / (2 * width ** 2));

const scaleBy = (scale: number) => ({ sx: scale, sy: scale });

/** What each motion changes at the time `u` of its loop, 0 to 1. */
const PRIMITIVES = {
  swing: (u) => ({ rot: 22 * sin(4 * PI * u) * (1 - u) ** 1.6 }),
  swingSoft: (u) => ({ rot: 10 * sin(2 * PI * u) }),
  wiggle: (u) => ({ rot: 8 * sin(4 * PI * u) * (1 - u) ** 1.2 }),
  beat: (u) => scaleBy(1 + 0.2 * bump(u, 0.12, 0.05) + 0.12 * bump(u, 0.34, 0.05)),
  blink: (u, i) => ({ alpha: 0.15 + 0.85 * (0.5 + 0.5 * cos(2 * PI * (u - 0.18 * i))) }),
  twinkle: (u, i) => {
    const v = wrap(u - 0.27 * i);
    const k = bump(v, 0.3, 0.12);
    return { alpha: 0.1 + 0.9 * k, ...scaleBy(0.5 + 0.7 * k), rot: 40 * v };
  },
  wave: (u, i) => {
    const v = wrap(u - 0.18 * i);
    return { draw: easeOut(2.2 * v), alpha: 1 - clamp01((v - 0.7) / 0.3) };
  },
  shake: (u) => {
    if (u >= 0.45) return {};
    const e = sin((PI * u) / 0.45);
    return { dx: 0.6 * sin(28 * PI * u) * e, rot: 5 * sin(28 * PI * u + 1) * e };
  },
  rise: (u) => ({ dy: -2.6 * sin(PI * u) ** 2 }),
  unlock: (u) => ({ dy: -2.2 * easeInOut(u < 0.5 ? 2 * u : 2 - 2 * u) }),
  spin: (u) => ({ rot: 360 * easeInOut(u) }),
  spinSlow: (u) => ({ rot: 360 * u }),
  hourglass: (u) => ({ rot: 180 * easeInOut((u - 0.6) / 0.4) }),
  pop: (u, i) => {
    const v = clamp01((u - 0.1 * i) / 0.4);
    const k = v < 0.6 ? 1.18 * easeOut(v / 0.6) : 1.18 - 0.18 * easeOut((v - 0.6) / 0.4);
    return { ...scaleBy(max(0.001, k)), alpha: clamp01(1 - (u - 0.85) / 0.15) };
  },
  drawLoop: (u, i) => ({
    draw: easeInOut(clamp01(1.5 * u - 0.18 * i)),
    alpha: 1 - clamp01((u - 0.88) / 0.12),
  }),
  bounce: (u) => {
    const v = wrap(u);
    const land = bump(v, 0, 0.04) + bump(v, 1, 0.04);
    return { dy: -2.4 * abs(sin(PI * v)), sy: 1 - 0.12 * land, sx: 1 + 0.1 * land };
  },
  bounceDown: (u) => ({ dy: 1.8 * abs(sin(PI * wrap(2 * u))) }),
  bounceUp: (u) => ({ dy: -1.8 * abs(sin(PI * wrap(2 * u))) }),
  grow: (u, i) => ({
    sy: max(0.001, u > 0.88 ? 1 - easeInOut((u - 0.88) / 0.12) : easeOut((u - 0.12 * i) / 0.35)),
  }),
  float: (u) => ({ dy: -0.9 * sin(2 * PI * u) }),
  flicker: (u) => ({
    sy: 1 + 0.09 * sin(6 * PI * u) + 0.05 * sin(14 * PI * u + 1),
    sx: 1 - 0.05 * sin(6 * PI * u + 0.5),
    rot: 3 * sin(4 * PI * u),
  }),
  /** Leaves towards the top right, and comes back from the bottom left. */
  fly: (u) => {
    if (u < 0.45) {
      const v = easeInOut(u / 0.45);
      return { dx: 7 * v, dy: -7 * v, alpha: 1 - v };
    }
    if (u < 0.55) return { alpha: 0 };
    const v = easeOut((u - 0.55) / 0.45);
    return { dx: -5 * (1 - v), dy: 5 * (1 - v), alpha: v };
  },
  launch: (u) => ({ dx: 0.25 * sin(32 * PI * u), dy: -1.2 * sin(2 * PI * u) }),
  tap: (u) => {
    const k = bump(u, 0.25, 0.07);
    return { ...scaleBy(1 - 0.12 * k), dy: 0.5 * k };
  },
  roll: (u) => ({ dx: 1.6 * sin(2 * PI * u) }),
  flip: (u) => ({ sx: cos(2 * PI * easeInOut(u)) }),
  blinkEye: (u) => ({ sy: max(0.05, 1 - 0.95 * (bump(u, 0.5, 0.035) + bump(u, 0.62, 0.035))) }),
  steam: (u, i) => {
    const v = wrap(u - 0.22 * i);
    return { dy: -2 * v, alpha: sin(PI * v) };
  },
  rain: (u, i) => {
    const v = wrap(u - 0.22 * i);
    return { dy: 2 * v, alpha: sin(PI * v) };
  },
  ripple: (u, i) => {
    const v = wrap(u - 0.33 * i);
    return { ...scaleBy(0.3 + 1.2 * easeOut(v)), alpha: 1 - v };
  },
  like: (u) => {
    const k = bump(u, 0.22, 0.09);
    return { rot: -16 * k, ...scaleBy(1 + 0.16 * k), dy: -0.8 * k };
  },
} satisfies Record<string, (u: number, i: number) => Partial<PartState>>;

export type Primitive = keyof typeof PRIMITIVES;

export function primState(prim: Primitive, u: number, i = 0): PartState {
  return { ...REST, ...PRIMITIVES[prim](u, i) };
}

const GENERAL = new Map<IconMotion, PartMotion>([
  ['pulse', { prim: 'beat' }],
  ['bounce', { prim: 'bounce' }],
  ['shake', { prim: 'shake' }],
  ['spin', { prim: 'spin' }],
  ['float', { prim: 'float' }],
  ['wiggle', { prim: 'wiggle', pivot: 'iconBottom' }],
]);

/** Returns a motion that moves the whole icon. Returns null for motions that draw its parts, or do nothing. */
export function generalMotion(motion: IconMotion): PartMotion | null {
  return GENERAL.get(motion) ?? null;
}
