/** A question with two answers, which grow to their shares. */

import { clamp } from '#shared/numbers.ts';
import { alpha, type MgKit } from '../drawing.ts';
import { box, card, wide, words } from './parts.ts';

export function drawPoll(k: MgKit): void {
  const { piece, st, th, ch } = k;
  const pad = 0.1;
  card(k, { r: 0.12 });
  words(k, piece.title, pad, 0.18, 0.1, th.ink, { weight: 700, max: wide(k) - 2 * pad });

  const answers = (piece.text || 'A|B').split('|');
  const first = clamp(piece.number, 0, 100);
  const h = 0.22;
  for (const [i, share] of [first, 100 - first].entries()) {
    const bar = { x: pad, y: 0.36 + 0.29 * i, w: wide(k) - 2 * pad, h, r: 0.3 * h };
    const grown = share * st.bars;
    const w = (bar.w * grown) / 100;
    box(k, { ...bar, fill: th.soft });
    if (w * ch > 0.5) box(k, { ...bar, w, fill: i === 0 ? piece.accent : alpha(piece.accent, 0.4) });
    const [inset, middle] = [pad + 0.4 * h, bar.y + h / 2];
    /** Letters are white once the accent has reached them. */
    const over = (share: number) => (i === 0 && w > share * bar.w ? '#ffffff' : th.ink);
    const answer = (answers[i] ?? '').trim();
    words(k, answer, inset, middle, 0.42 * h, over(0.3), { weight: 600, max: 0.6 * bar.w });
    words(k, `${Math.round(grown)}%`, inset, middle, 0.42 * h, over(0.93), { weight: 700, toEnd: true });
  }
}
