/** Draws a notification. */

import type { MgKit } from '../drawing.ts';
import { cardWidth, drawBox, drawCardBox, drawIcon, drawWords } from './parts.ts';

export function drawNotify(k: MgKit): void {
  const { piece, th } = k;
  const chip = 0.5;
  drawCardBox(k, { r: 0.26 });
  drawBox(k, { x: 0.17, y: 0.25, w: chip, h: chip, r: 0.26 * chip, fill: piece.accent });
  drawIcon(k, 'bell', 0.17 + 0.22 * chip, 0.25 + 0.22 * chip, 0.56 * chip, '#ffffff', { width: 2.2 });

  const start = 0.81;
  // Drawn before the title, because its width decides how much room the title gets. On a card 4
  // wide with an extra of 0.5, the title may take 4 - 0.81 - 0.5 - 0.35 = 2.34.
  const beside = piece.extra
    ? drawWords(k, piece.extra, 0.18, 0.34, 0.13, th.sub, { toEnd: true, max: cardWidth(k) / 3 })
    : 0;
  drawWords(k, piece.title, start, 0.34, 0.18, th.ink, { weight: 700, max: cardWidth(k) - start - beside - 0.35 });
  drawWords(k, piece.text, start, 0.64, 0.16, th.sub, { max: cardWidth(k) - start - 0.18 });
}
