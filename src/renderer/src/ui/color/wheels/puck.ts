/** Where the puck of a colour wheel goes when it is dragged. */

import type { Wheel } from '#shared/color/grade.ts';

export type Puck = Pick<Wheel, 'x' | 'y'>;

/** The side of a wheel's disc, in pixels. */
export const WHEEL = 104;
/** How far a drag of half the disc takes the puck. */
const PACE = 0.6;
/** With Shift. */
const FINE = 0.25;

export function keepOnDisc({ x, y }: Puck): Puck {
  const away = Math.max(1, Math.hypot(x, y));
  return { x: x / away, y: y / away };
}

/** `right` and `down` are the pointer's pixels since the last step. */
export function dragPuck({ x, y }: Puck, right: number, down: number, isFine: boolean): Puck {
  const pace = (PACE * (isFine ? FINE : 1)) / (WHEEL / 2);
  return keepOnDisc({ x: x + right * pace, y: y - down * pace });
}
