/** Draws the simplest counter: a card with a number and its label. */

import { type MgKit, write } from '../drawing.ts';
import { drawCardBox } from '../mockups/parts.ts';
import { type Count, writeNumber } from './count.ts';

export function drawCard(k: MgKit, count: Count): void {
  const { piece, th, y0, cw, ch } = k;
  const fitting = { align: 'center', max: 0.88 * cw } as const;
  drawCardBox(k, { r: 0.18 });
  writeNumber(k, count, count.cx, y0 + 0.44 * ch, 0.34 * ch, piece.accent, { ...fitting, weight: 800 });
  write(k, piece.title, count.cx, y0 + 0.76 * ch, 0.13 * ch, th.sub, { ...fitting, weight: 600 });
}
