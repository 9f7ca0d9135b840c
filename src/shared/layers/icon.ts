/** Animated line icons: one icon of the set, its colours, and how it moves. */

import { smoothstep } from '../motion/easing.ts';

export const ICON_MOTIONS = [
  /** The motion made for this icon, or "draw". */
  'auto',
  'draw',
  'drawLoop',
  'pulse',
  'bounce',
  'shake',
  'spin',
  'float',
  'wiggle',
  'none',
] as const;
export type IconMotion = (typeof ICON_MOTIONS)[number];

export type Icon = {
  name: string;
  color: string;
  /** Of the parts that stand out, and of what a motion adds to the icon. */
  accent: string;
  useAccent: boolean;
  /** Line width, where the icon is 24 wide. */
  stroke: number;
  motion: IconMotion;
  speed: number;
  /** 0 to 1. */
  glow?: number;
  /** 0 to 1: a streak of light that runs over the lines now and then. */
  shine?: number;
};

export const DEFAULT_ICON: Omit<Icon, 'name'> = {
  color: '#ffffff',
  accent: '#2ec4b6',
  useAccent: true,
  stroke: 1.6,
  motion: 'auto',
  speed: 1,
};

/** Seconds at speed 1, as the ones below: one loop of every motion. */
export const ICON_CYCLE = 1.4;
/** How long a streak of light takes to cross the icon. */
export const ICON_SHINE_RUN = 0.7;
export const ICON_SHINE_EVERY = 2.4;
const FIRST_SHINE = 0.4;

/**
 * Where the streak of light is, `local` seconds after the clip's start: 0 at the canvas's top left corner, 1 at its
 * bottom right one. Null between two streaks.
 */
export function iconShineAt({ shine = 0, speed }: Icon, local: number): number | null {
  if (!(shine > 0)) return null;
  const t = local * Math.max(0.1, speed || 1) - FIRST_SHINE;
  const since = t % ICON_SHINE_EVERY;
  if (t < 0 || since > ICON_SHINE_RUN) return null;
  return -0.25 + 1.5 * smoothstep(since / ICON_SHINE_RUN);
}
