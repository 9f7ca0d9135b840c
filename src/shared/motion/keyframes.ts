/** Keyframes: values that change over a clip's own clock, and the curves between them. */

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
export type Handle = [x: number, y: number];

export type Keyframe = {
  /** Seconds on the clip's own clock (source time). */
  t: number;
  v: number;
  ease: Ease | 'bezier';
  /** Read only when `ease` is "bezier". */
  out?: Handle;
  /** Read only when the keyframe before has "bezier". */
  in?: Handle;
};

/** Keyframe lists by property path, each in ascending time. */
export type KeyMap = Record<string, Keyframe[]>;

export const KEY_PROPS = ['x', 'y', 'scale', 'scaleW', 'rotation', 'opacity', 'ax', 'ay'] as const;
export type KeyProp = (typeof KEY_PROPS)[number];
