/** Draws a message, the typing dots of the other person, and the reply. */

import { easeOut } from '#shared/motion/easing.ts';
import { fillDisc, type MgKit, measure, type PieceMoment, px, withOpacity } from '../drawing.ts';
import { cardWidth, drawCardBox, drawWords } from './parts.ts';

const ROW = 0.27;
const FIRST = 0.07;
const SECOND = FIRST + 1.3 * ROW;
/** How long the dots and the reply take to appear, in seconds. */
const GROWING = 0.25;

export function drawChat(k: MgKit): void {
  const { piece, st, local } = k;
  const came = Math.min(1, st.shown);
  growRow(k, FIRST, false, came, 0.6 + 0.4 * came, () => drawBubble(k, piece.title, FIRST, false));
  if (!piece.text || st.chat === 0) return;
  const p = easeOut((local - (st.chat === 1 ? st.typingAt : st.replyAt)) / GROWING);
  if (st.chat === 1) growRow(k, SECOND, true, p, 0.6 + 0.4 * p, () => drawTypingDots(k));
  // The reply replaces the dots at once, without a gap.
  else growRow(k, SECOND, true, 1, 0.8 + 0.2 * p, () => drawBubble(k, piece.text, SECOND, true));
}

export function chatMoment({ st, local }: PieceMoment): number {
  return st.chat === 0 ? 0 : Math.round(60 * Math.min(local, st.replyAt + GROWING));
}

/** Scales what `paint` draws from the side of the person who writes. */
function growRow(k: MgKit, y: number, mine: boolean, shown: number, scale: number, paint: () => void): void {
  const { ctx, y0, cw, ch } = k;
  const [edge, middle] = [px(k, mine ? cw : 0), y0 + (y + ROW / 2) * ch];
  withOpacity(ctx, shown, () => {
    ctx.translate(edge, middle);
    ctx.scale(scale, scale);
    ctx.translate(-edge, -middle);
    paint();
  });
}

function drawBubble(k: MgKit, text: string, y: number, mine: boolean): void {
  if (!text) return;
  const { ctx, piece, th, ch } = k;
  const size = 0.34 * ROW;
  const room = Math.min(measure(ctx, text, size * ch) / ch, 0.72 * cardWidth(k));
  const w = room + 0.6 * ROW;
  const x = mine ? cardWidth(k) - w : 0;
  drawCardBox(k, { x, y, w, h: ROW, r: 0.42 * ROW, fill: mine ? piece.accent : th.card });
  drawWords(k, text, x + 0.3 * ROW, y + ROW / 2, size, mine ? '#ffffff' : th.ink, { max: room + 1 / ch });
}

function drawTypingDots(k: MgKit): void {
  const { ctx, th, local, y0, ch } = k;
  const w = 1.5 * ROW;
  const x = cardWidth(k) - w;
  drawCardBox(k, { x, y: SECOND, w, h: ROW, r: 0.42 * ROW, fill: th.soft });
  for (const [i, along] of [0.42, 0.75, 1.08].entries()) {
    const y = SECOND + ROW / 2 + Math.sin(9 * local - 0.9 * i) * 0.08 * ROW;
    fillDisc(ctx, px(k, (x + along * ROW) * ch), y0 + y * ch, 0.08 * ROW * ch, th.sub);
  }
}
