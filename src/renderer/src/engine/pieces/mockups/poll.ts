/** Draws a poll: a question and two answers, whose bars grow. */

import { clamp } from '#shared/numbers.ts';
import { alpha, type MgKit } from '../drawing.ts';
import { cardWidth, drawBox, drawCardBox, drawWords } from './parts.ts';

const PAD = 0.1;
const HEIGHT = 0.22;

/** Returns the bar of an answer at its full length. */
function barOf(k: MgKit, answer: number) {
  return { x: PAD, y: 0.36 + 0.29 * answer, w: cardWidth(k) - 2 * PAD, h: HEIGHT, r: 0.3 * HEIGHT };
}

export function drawPollCard(k: MgKit): void {
  const { piece, th } = k;
  drawCardBox(k, { r: 0.12 });
  drawWords(k, piece.title, PAD, 0.18, 0.1, th.ink, { weight: 700, max: cardWidth(k) - 2 * PAD });
  for (const answer of [0, 1]) drawBox(k, { ...barOf(k, answer), fill: th.soft });
}

export function drawPoll(k: MgKit): void {
  const { piece, st, th, ch } = k;
  const answers = (piece.text || 'A|B').split('|');
  // If both were rounded, they could add up to 101%.
  const first = Math.round(clamp(piece.number, 0, 100));
  for (const [i, share] of [first, 100 - first].entries()) {
    const bar = barOf(k, i);
    const grown = share * st.bars;
    const w = (bar.w * grown) / 100;
    if (w * ch > 0.5) drawBox(k, { ...bar, w, fill: i === 0 ? piece.accent : alpha(piece.accent, 0.4) });
    const [inset, middle] = [PAD + 0.4 * HEIGHT, bar.y + HEIGHT / 2];
    /** Returns the colour of letters at this share of the bar: white when the accent colour is behind them. */
    const over = (share: number) => (i === 0 && w > share * bar.w ? '#ffffff' : th.ink);
    const answer = (answers[i] ?? '').trim();
    drawWords(k, answer, inset, middle, 0.42 * HEIGHT, over(0.3), { weight: 600, max: 0.6 * bar.w });
    drawWords(k, `${Math.round(grown)}%`, inset, middle, 0.42 * HEIGHT, over(0.93), { weight: 700, toEnd: true });
  }
}
