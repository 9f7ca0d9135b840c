/** How a movement goes: how much of its way is done at each share of its time. Both run from 0 to 1. */

import { clamp01 } from '../numbers.ts';

/** Begins fast and comes to rest. */
export function easeOut(p: number): number {
  return 1 - (1 - clamp01(p)) ** 3;
}

/** Begins and ends at rest. */
export function easeInOut(p: number): number {
  const x = clamp01(p);
  return x < 0.5 ? 4 * x ** 3 : 1 - (2 - 2 * x) ** 3 / 2;
}

/** The same, gentler. */
export function smoothstep(p: number): number {
  const x = clamp01(p);
  return x * x * (3 - 2 * x);
}

/** Passes its end and comes back. With the usual `swing` it goes a tenth too far. */
export function easeOutBack(p: number, swing = 1.7): number {
  const x = clamp01(p) - 1;
  return 1 + (swing + 1) * x ** 3 + swing * x ** 2;
}

function bounce(p: number): number {
  const n = 7.5625;
  const d = 2.75;
  if (p < 1 / d) return n * p ** 2;
  if (p < 2 / d) return n * (p - 1.5 / d) ** 2 + 0.75;
  if (p < 2.5 / d) return n * (p - 2.25 / d) ** 2 + 0.9375;
  return n * (p - 2.625 / d) ** 2 + 0.984375;
}

/** The eases that keyframes and settings name. */
export const EASES = [
  'linear',
  'smooth',
  'cinematic',
  'apple',
  'punch',
  'whip',
  'easeIn',
  'easeOut',
  'overshoot',
  'bounce',
  'spring',
  'hold',
] as const;
export type Ease = (typeof EASES)[number];
export const DEFAULT_EASE: Ease = 'smooth';

/** A control point in the unit square of one stretch: share of its time, share of its change. */
export type Handle = readonly [x: number, y: number];
/** The handle that leaves a stretch's first keyframe, and the one that arrives at its second. */
export type Handles = [out: Handle, into: Handle];

export const LINEAR_OUT: Handle = [1 / 3, 1 / 3];
export const LINEAR_IN: Handle = [2 / 3, 2 / 3];
export const EASY_OUT: Handle = [1 / 3, 0];
export const EASY_IN: Handle = [2 / 3, 1];

/** How a stretch travels: by two handles or by a named ease. */
export type CurveShape = { bez: Handles; ease?: undefined } | { ease: Ease; bez?: undefined };

export function handles(x1: number, y1: number, x2: number, y2: number): Handles {
  return [
    [x1, y1],
    [x2, y2],
  ];
}

/** The named eases that are Bézier curves, or close to one, so that a stretch keeps its look when it becomes one. */
export const PRESET_HANDLES = {
  linear: [LINEAR_OUT, LINEAR_IN],
  smooth: handles(0.65, 0, 0.35, 1),
  cinematic: handles(0.7, 0, 0.3, 1),
  apple: handles(0.25, 0.1, 0.25, 1),
  punch: handles(0.05, 0.75, 0.1, 1),
  whip: handles(0.9, 0, 0.1, 1),
  easeIn: handles(0.32, 0, 0.67, 0),
  easeOut: handles(0.33, 1, 0.68, 1),
} satisfies Partial<Record<Ease, Handles>>;

function cubic(a: number, b: number, c: number, u: number): number {
  return ((a * u + b) * u + c) * u;
}

/** How far a cubic Bézier timing curve from (0, 0) to (1, 1) has risen at share `p` of its time. */
export function bezierAt(x1: number, y1: number, x2: number, y2: number, p: number): number {
  const cx = 3 * x1;
  const bx = 3 * (x2 - x1) - cx;
  const ax = 1 - cx - bx;
  let u = p;
  for (let step = 0; step < 8; step++) {
    const miss = cubic(ax, bx, cx, u) - p;
    const slope = (3 * ax * u + 2 * bx) * u + cx;
    if (Math.abs(miss) < 1e-6 || Math.abs(slope) < 1e-6) break;
    u -= miss / slope;
  }
  if (Math.abs(cubic(ax, bx, cx, u) - p) > 1e-4) {
    let low = 0;
    let high = 1;
    for (let step = 0; step < 30; step++) {
      u = (low + high) / 2;
      if (cubic(ax, bx, cx, u) < p) low = u;
      else high = u;
    }
  }

  const cy = 3 * y1;
  const by = 3 * (y2 - y1) - cy;
  return cubic(1 - cy - by, by, cy, u);
}

function timing([[x1, y1], [x2, y2]]: Handles): (p: number) => number {
  return (p) => bezierAt(x1, y1, x2, y2, p);
}

const EASE_CURVES: Record<Ease, (p: number) => number> = {
  linear: (p) => p,
  smooth: easeInOut,
  cinematic: timing(PRESET_HANDLES.cinematic),
  apple: timing(PRESET_HANDLES.apple),
  punch: timing(PRESET_HANDLES.punch),
  whip: timing(PRESET_HANDLES.whip),
  easeIn: (p) => p ** 3,
  easeOut,
  overshoot: (p) => easeOutBack(p, 1.9),
  bounce,
  spring: (p) => 1 - Math.exp(-6.5 * p) * Math.cos(7 * Math.PI * p),
  hold: () => 0,
};

/** How far a named ease has got at share `p` of its stretch. One that only a later version knows is a straight line. */
export function ease(id: Ease, p: number): number {
  if (p <= 0) return 0;
  if (p >= 1) return 1;
  return (EASE_CURVES[id] ?? EASE_CURVES.linear)(p);
}
