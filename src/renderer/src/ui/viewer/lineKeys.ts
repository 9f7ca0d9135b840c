/** Arrow keys on a line that lies across the picture. */

import type { KeyboardEvent } from 'react';

const STEPS: Partial<Record<string, number>> = { ArrowLeft: -0.02, ArrowRight: 0.02 };

/** How far the key moves the line, as a share of the frame's width; 0 when it is another key. */
export function lineStep(event: KeyboardEvent): number {
  const step = STEPS[event.key] ?? 0;
  if (step !== 0) event.preventDefault();
  return step;
}
