/** Words that run along a curve. */

export type TextPath = {
  shape: 'arc' | 'circle' | 'wave';
  bend: number;
  motion: 'none' | 'in' | 'inOut' | 'loop';
  speed: number;
  flip: boolean;
};
