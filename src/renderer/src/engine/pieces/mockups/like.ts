/** Draws a like button: its heart fills, and the count goes up by one. */

import { shortNumber } from '#shared/pieces/numbers.ts';
import type { MgKit } from '../drawing.ts';
import { cardWidth, drawCardBox, drawIcon, drawWords } from './parts.ts';

export function drawLike(k: MgKit): void {
  const { piece, st, th } = k;
  const liked = st.tap >= 0;
  const base = 0.48;
  // The heart swells to 1.35 times its size at a `tap` of about 0.38, and is back at `base` from
  // about 0.77.
  const size = liked ? base * (1 + 0.35 * Math.sin(Math.PI * Math.min(1, 1.3 * st.tap))) : base;
  drawCardBox(k, { r: 0.5 });
  const color = liked ? piece.accent : th.ink;
  // Half of the growth is taken off both offsets, so the heart swells around a fixed centre at
  // 0.54, 0.5.
  drawIcon(k, 'heart', 0.3 + (base - size) / 2, (1 - size) / 2, size, color, { fill: liked, width: 2.2 });
  drawWords(k, shortNumber(st.value), 0.96, 0.5, 0.34, th.ink, { weight: 700, max: cardWidth(k) - 1.2, whole: true });
}
