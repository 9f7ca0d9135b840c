/** A message, the dots of someone who types, and the reply. */

import { clamp01 } from '#shared/color/rgb.ts';
import { disc, faded, type MgKit, measure, type PieceMoment, px } from '../drawing.ts';
import { card, wide, words } from './parts.ts';

const ROW = 0.27;
const FIRST = 0.07;
const SECOND = FIRST + 1.3 * ROW;
/** Seconds that the reply takes to grow in. */
const GROWING = 0.25;

export function drawChat(k: MgKit): void {
  const { piece, st, local } = k;
  bubble(k, piece.title, FIRST, false, Math.min(1, st.shown));
  if (st.chat === 1) typing(k);
  if (st.chat === 2) bubble(k, piece.text, SECOND, true, clamp01((local - st.replyAt) / GROWING));
}

export function chatMoment({ st, local }: PieceMoment): number {
  return st.chat === 0 ? 0 : Math.round(60 * Math.min(local, st.replyAt + GROWING));
}

function bubble(k: MgKit, text: string, y: number, mine: boolean, grow: number): void {
  if (!text) return;
  const { ctx, piece, th, y0, cw, ch } = k;
  const size = 0.34 * ROW;
  const room = Math.min(measure(ctx, text, size * ch) / ch, 0.72 * wide(k));
  const w = room + 0.6 * ROW;
  const x = mine ? wide(k) - w : 0;
  const [edge, middle] = [px(k, mine ? cw : 0), y0 + (y + ROW / 2) * ch];
  faded(ctx, grow, () => {
    ctx.translate(edge, middle);
    ctx.scale(0.6 + 0.4 * grow, 0.6 + 0.4 * grow);
    ctx.translate(-edge, -middle);
    card(k, { x, y, w, h: ROW, r: 0.42 * ROW, fill: mine ? piece.accent : th.card });
    words(k, text, x + 0.3 * ROW, y + ROW / 2, size, mine ? '#ffffff' : th.ink, { max: room + 1 / ch });
  });
}

function typing(k: MgKit): void {
  const { ctx, th, local, y0, ch } = k;
  const w = 1.5 * ROW;
  const x = wide(k) - w;
  card(k, { x, y: SECOND, w, h: ROW, r: 0.42 * ROW, fill: th.soft });
  for (const [i, along] of [0.42, 0.75, 1.08].entries()) {
    const y = SECOND + ROW / 2 + Math.sin(9 * local - 0.9 * i) * 0.08 * ROW;
    disc(ctx, px(k, (x + along * ROW) * ch), y0 + y * ch, 0.08 * ROW * ch, th.sub);
  }
}
