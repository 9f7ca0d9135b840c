/** Draws a progress bar. */

import { clamp01 } from '#shared/numbers.ts';
import type { MgKit } from '../drawing.ts';
import { cardWidth, drawBox, drawCardBox, drawWords } from './parts.ts';

export function drawProgress(k: MgKit): void {
  const { piece, st, th, ch } = k;
  const pad = 0.2;
  drawCardBox(k, { r: 0.22 });
  // The percentage is set against the far end and shrinks if it needs more than 0.3 of the width,
  // since a number that is cut would be wrong.
  const percent = { weight: 700, toEnd: true, max: 0.3 * cardWidth(k), whole: true };
  drawWords(k, piece.title, pad, 0.34, 0.17, th.ink, { weight: 700, max: 0.6 * cardWidth(k) });
  drawWords(k, `${Math.round(st.value)}%`, pad, 0.34, 0.17, piece.accent, percent);
  const track = { x: pad, y: 0.62, w: cardWidth(k) - 2 * pad, h: 0.16, r: 0.08 };
  drawBox(k, { ...track, fill: th.soft });
  // Clamped so that the bar stays within its track; a value of 50 fills half of it. Bars of half a
  // pixel or less are left out.
  const w = track.w * clamp01(st.value / 100);
  if (w * ch > 0.5) drawBox(k, { ...track, w, fill: piece.accent });
}
