/** What the meters of the timeline share: how a level moves, where it stands on a scale, and its colours. */

import { toDb } from '#window/engine/recorder.ts';
import { token } from '../../parts/pictures/canvas.ts';

/** A level as it is shown: it falls slowly, and its peak stands for a while. */
export type Needle = { shown: number; held: number; heldAt: number };

export const NEEDLE_AT_REST: Needle = { shown: 0, held: 0, heldAt: 0 };

/** In milliseconds. */
const HOLD = 1500;

/** `fall` is what is left of the shown level from one frame to the next. */
export function moveNeedle(needle: Needle, level: number, fall: number, now: number): Needle {
  const { held, heldAt } = needle;
  const isPeak = level >= held || now - heldAt > HOLD;
  return {
    shown: Math.max(level, needle.shown * fall),
    held: isPeak ? level : held,
    heldAt: isPeak ? now : heldAt,
  };
}

/** The lowest level of the scales, in dB; they end at full scale. */
export const FLOOR = -60;

/** How far up its scale a level stands: 0 at the bottom, 1 at full scale. */
export function scaleShare(level: number): number {
  return 1 - Math.max(FLOOR, toDb(level)) / FLOOR;
}

/** From green to yellow and to red, by their shares of the scale. */
export function levelColours(gradient: CanvasGradient, green: number, yellow: [number, number], red: number) {
  gradient.addColorStop(green, token('--level'));
  gradient.addColorStop(yellow[0], token('--key'));
  gradient.addColorStop(yellow[1], token('--key'));
  gradient.addColorStop(red, token('--danger'));
  return gradient;
}

/** Calls `draw` with every frame of the screen; returns a function that ends that. */
export function everyFrame(draw: (now: number) => void): () => void {
  let next = requestAnimationFrame(function frame(now) {
    draw(now);
    next = requestAnimationFrame(frame);
  });
  return () => cancelAnimationFrame(next);
}
