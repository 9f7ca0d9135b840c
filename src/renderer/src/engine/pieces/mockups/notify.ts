/** A notification that drops in from above. */

import type { MgKit } from '../drawing.ts';
import { box, card, sign, wide, words } from './parts.ts';

export function drawNotify(k: MgKit): void {
  const { piece, th } = k;
  const chip = 0.5;
  card(k, { r: 0.26 });
  box(k, { x: 0.17, y: 0.25, w: chip, h: chip, r: 0.26 * chip, fill: piece.accent });
  sign(k, 'bell', 0.17 + 0.22 * chip, 0.25 + 0.22 * chip, 0.56 * chip, '#ffffff', { width: 2.2 });

  const start = 0.81;
  const beside = piece.extra ? words(k, piece.extra, 0.18, 0.34, 0.13, th.sub, { toEnd: true, max: wide(k) / 3 }) : 0;
  words(k, piece.title, start, 0.34, 0.18, th.ink, { weight: 700, max: wide(k) - start - beside - 0.35 });
  words(k, piece.text, start, 0.64, 0.16, th.sub, { max: wide(k) - start - 0.18 });
}
