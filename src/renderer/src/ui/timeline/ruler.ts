/** The steps and labels of the time ruler. */

import { clock } from '#shared/timecode.ts';

/** Seconds between two labels, and between two ticks. */
type Step = [major: number, minor: number];

const STEPS: readonly Step[] = [
  [1 / 30, 1 / 30],
  [1 / 15, 1 / 15],
  [1 / 6, 1 / 6],
  [0.5, 0.1],
  [1, 0.5],
  [2, 1],
  [5, 1],
  [10, 2],
  [15, 5],
  [30, 6],
  [60, 12],
  [120, 24],
  [300, 60],
  [600, 120],
  [1200, 240],
  [1800, 600],
  [3600, 720],
];

/** Room that a label needs, in pixels. */
const LABEL_ROOM = 84;

export function rulerStep(pps: number): Step {
  return STEPS.find(([major]) => major * pps >= LABEL_ROOM) ?? STEPS.at(-1)!;
}

/** A whole second as a time, and what lies between two as the number of its frame. */
export function rulerLabel(t: number, major: number, fps: number): string {
  const second = Math.floor(t + 1e-6);
  const frame = major < 1 ? Math.round((t - second) * fps) : 0;
  return frame ? `${frame}f` : clock(second);
}
