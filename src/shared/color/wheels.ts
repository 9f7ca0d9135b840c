/** Colour wheels: what a puck's place does to red, green and blue. */

import { centredWheel, type Grade, type WheelKey } from './grade.ts';
import type { Rgb } from './rgb.ts';

const THIRD = (2 * Math.PI) / 3;

/** How far a puck pushes each channel: red to the right, green at 120°, blue at 240°. */
export function wheelTint(x: number, y: number): Rgb {
  const reach = Math.min(1, Math.hypot(x, y));
  if (reach === 0) return [0, 0, 0];
  const angle = Math.atan2(y, x);
  return [Math.cos(angle) * reach, Math.cos(angle - THIRD) * reach, Math.cos(angle + THIRD) * reach];
}

/** The vectors that the shader adds (lift, offset), multiplies by (gain) and raises to (gamma). */
export function wheelVectors(grade: Partial<Grade>): Record<WheelKey, Rgb> {
  const push = (key: WheelKey, tintWeight: number, masterWeight: number): Rgb => {
    const { x, y, m } = grade.wheels?.[key] ?? centredWheel();
    const [r, g, b] = wheelTint(x, y);
    const master = m * masterWeight;
    return [r * tintWeight + master, g * tintWeight + master, b * tintWeight + master];
  };
  const gamma = push('gamma', 0.5, 0.8);
  const gain = push('gain', 0.4, 0.5);
  return {
    lift: push('lift', 0.25, 0.3),
    gamma: [2 ** gamma[0], 2 ** gamma[1], 2 ** gamma[2]],
    gain: [1 + gain[0], 1 + gain[1], 1 + gain[2]],
    offset: push('offset', 0.15, 0.2),
  };
}
