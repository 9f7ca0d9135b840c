/** 3D titles: letters with depth, a material and a light. */

export const MATERIALS_3D = ['gold', 'silver', 'chrome', 'rose', 'glass', 'holo', 'neon', 'clay'] as const;
export type Material3D = (typeof MATERIALS_3D)[number];

export const MOTIONS_3D = ['none', 'sway', 'spin', 'turnIn', 'shine'] as const;
export type Motion3D = (typeof MOTIONS_3D)[number];

export type Text3D = {
  material: Material3D;
  color: string;
  depth: number;
  bevel: number;
  /** Degrees. */
  turn: number;
  tilt: number;
  perspective: number;
  lightAngle: number;
  lightPower: number;
  shadow: number;
  motion: Motion3D;
  speed: number;
};
