/** Animated line icons. */

export const ICON_MOTIONS = [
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
  accent: string;
  useAccent: boolean;
  stroke: number;
  motion: IconMotion;
  speed: number;
  glow?: number;
  shine?: number;
};
