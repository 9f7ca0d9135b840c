/** Draws a rating: five stars that fill one after another. */

import { clamp01 } from '#shared/numbers.ts';
import { type MgKit, sx } from '../drawing.ts';
import { cardWidth, drawCardBox, drawIcon, drawWords } from './parts.ts';

export function drawRating(k: MgKit): void {
  const { ctx, piece, st, th, y0, ch } = k;
  const pad = 0.18;
  drawCardBox(k, { r: 0.22 });
  drawWords(k, piece.title, pad, 0.3, 0.15, th.sub, { weight: 600, max: 0.7 * cardWidth(k) });

  const [size, top] = [0.36, 0.48];
  for (let i = 0; i < 5; i++) {
    const x = pad + i * 1.18 * size;
    const star = (color: string) => drawIcon(k, 'star', x, top, size, color, { fill: true, width: 1.6 });
    star(th.soft);
    // The part of this star that is filled. At a value of 3.4 the first three stars get 1, the
    // fourth gets 0.4 and the last gets 0.
    const share = clamp01(st.value - i);
    if (share === 0) continue;
    ctx.save();
    ctx.beginPath();
    // Cuts the golden star off at its share, from the side where reading starts. The two extra
    // pixels above and below leave room for the outline.
    ctx.rect(sx(k, x * ch, share * size * ch), y0 + top * ch - 2, share * size * ch, size * ch + 4);
    ctx.clip();
    star('#ffb53d');
    ctx.restore();
  }
  // The stars span 4 * 1.18 + 1 = 5.72 sizes, so reserving 6 keeps a small gap before the number.
  const number = { weight: 800, toEnd: true, max: cardWidth(k) - 2 * pad - 6 * size, whole: true };
  drawWords(k, st.value.toFixed(1), pad, top + size / 2, 0.24, th.ink, number);
}
