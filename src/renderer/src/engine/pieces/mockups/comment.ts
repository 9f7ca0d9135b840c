/** Draws a comment with its author. */

import { fillDisc, firstLetter, type MgKit, px, write } from '../drawing.ts';
import { cardWidth, drawCardBox, drawIcon, drawWords } from './parts.ts';

/**
 * Lays the parts out from the side where reading starts: the round face takes 0.16 to 0.58 of the
 * card's height, and the words start at 0.7.
 */
export function drawComment(k: MgKit): void {
  const { ctx, piece, th, y0, ch } = k;
  const [pad, face] = [0.16, 0.42];
  drawCardBox(k, { r: 0.22 });
  const [x, y] = [px(k, (pad + face / 2) * ch), y0 + (pad + face / 2) * ch];
  fillDisc(ctx, x, y, (face / 2) * ch, piece.accent);
  const letter = { weight: 700, align: 'center' } as const;
  write(k, firstLetter(piece.title), x, y + 0.03 * face * ch, 0.48 * face * ch, '#ffffff', letter);

  const start = 0.7;
  const name = drawWords(k, piece.title, start, pad + 0.32 * face, 0.15, th.ink, {
    weight: 700,
    max: 0.5 * cardWidth(k),
  });
  // `drawWords` returns the width it really drew, so the extra text follows a short name closely.
  // With a name 0.8 wide it starts at 0.7 + 0.8 + 0.1 = 1.6.
  const after = start + name + 0.1;
  drawWords(k, piece.extra, after, pad + 0.32 * face, 0.12, th.sub, { max: cardWidth(k) - after - pad });
  drawWords(k, piece.text, start, pad + 0.95 * face, 0.15, th.ink, { max: cardWidth(k) - start - pad });
  drawIcon(k, 'heart', cardWidth(k) - pad - 0.17, 1 - pad - 0.17, 0.17, th.sub);
}
