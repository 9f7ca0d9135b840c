/** Draws the chat on a phone, whose messages are typed, sent and answered one after another. */

import { easeOut, easeOutBack } from '#shared/motion/easing.ts';
import { clamp01 } from '#shared/numbers.ts';
import { type ChatScreenMessage, chatMessages } from '#shared/pieces/timing.ts';
import { isRtl, splitLetters } from '#shared/text/letters.ts';
import {
  avatar,
  fillBox,
  fillDisc,
  type MgKit,
  measure,
  type PieceMoment,
  px,
  rrect,
  shadowCard,
  sx,
  withOpacity,
  wrap,
  write,
} from '../drawing.ts';

/**
 * The heights of the header and the input field are shares of the card's height, while `RADIUS` is
 * a share of its width.
 */
const HEADER = 0.11;
const INPUT = 0.1;
/** How long a message and the typing dots take to appear, in seconds. */
const ARRIVING = 0.25;
const DOTS = 0.2;
const ONLINE = '#2bd07a';

/** Returns the unit for all lengths of the chat. */
const unit = ({ cw }: MgKit) => 0.045 * cw;

const RADIUS = 0.06;

export function drawChatCard(k: MgKit): void {
  const { th, x0, y0, cw, ch } = k;
  shadowCard(k, x0, y0, cw, ch, RADIUS * cw, th.card);
}

/**
 * The messages are drawn first, so that the header and the input field cover the bubbles that
 * scroll under them. The clip keeps everything within the rounded corners of the card.
 */
export function drawChatScreen(k: MgKit): void {
  const { ctx, piece, duration, x0, y0, cw, ch } = k;
  const messages = chatMessages(piece, duration);
  ctx.save();
  rrect(ctx, x0, y0, cw, ch, RADIUS * cw);
  ctx.clip();
  drawMessages(k, messages);
  drawHeader(k);
  drawInput(k, messages);
  ctx.restore();
}

/** The picture changes until the last message has arrived. */
export function chatScreenMoment({ piece, local, duration }: PieceMoment): number {
  // Counts in sixtieths of a second and stops once the last message has appeared: if it arrives at
  // 4 seconds, the result stays at 60 * 4.25 = 255. Without messages it is 0.
  const last = chatMessages(piece, duration).at(-1);
  return last ? Math.round(60 * Math.min(local, last.at + ARRIVING)) : 0;
}

function drawHeader(k: MgKit): void {
  const { ctx, piece, th, rtl, x0, y0, cw, ch } = k;
  const { accent, title, extra } = piece;
  const u = unit(k);
  const h = HEADER * ch;
  const middle = y0 + h / 2;
  ctx.fillStyle = th.soft;
  ctx.fillRect(x0, y0, cw, h);
  const sign = (name: string, x: number, size: number, width: number) =>
    k.icon(name, sx(k, x, size), middle - size / 2, size, accent, { width });
  sign(rtl ? 'chevron-right' : 'chevron-left', 0.5 * u, 1.2 * u, 2.6);
  sign('phone', cw - 3.2 * u, 1.1 * u, 2.2);
  sign('video', cw - 1.6 * u, 1.1 * u, 2.2);
  avatar(k, px(k, 3 * u), middle, 0.32 * h, title, accent);
  const name = { weight: 700, max: 0.5 * cw };
  // With a line below it the name moves up to 0.36 of the header; alone it stands in the middle.
  write(k, title, px(k, 4.4 * u), y0 + (extra ? 0.36 : 0.5) * h, 0.95 * u, th.ink, name);
  if (!extra) return;
  fillDisc(ctx, px(k, 4.6 * u), y0 + 0.7 * h, 0.18 * u, ONLINE);
  write(k, extra, px(k, 5.1 * u), y0 + 0.7 * h, 0.66 * u, th.sub, { max: 0.4 * cw });
}

/** Draws the field in which one's own messages are typed. */
function drawInput(k: MgKit, messages: ChatScreenMessage[]): void {
  const { ctx, piece, local, th, rtl, x0, y0, cw, ch } = k;
  const u = unit(k);
  const h = INPUT * ch;
  const top = y0 + ch - h;
  const middle = top + h / 2;
  ctx.fillStyle = th.soft;
  ctx.fillRect(x0, top, cw, h);
  const field = cw - 3.6 * u;
  fillBox(ctx, sx(k, 0.8 * u, field), top + 0.2 * h, field, 0.6 * h, 0.3 * h, th.card);
  drawSend(k, px(k, cw - 1.5 * u), middle, 0.3 * h);

  // One's own message is in the field from the start of its typing until it is sent. From `at` on,
  // `rowOf` shows it as a bubble instead.
  const typed = messages.find(({ mine, typing, at }) => mine && typing <= local && local < at);
  if (!typed) {
    write(k, rtl ? 'اكتب رسالة…' : 'Message…', px(k, 1.6 * u), middle, 0.78 * u, th.sub);
    return;
  }
  const letters = splitLetters(typed.text);
  // The message is complete a moment before it is sent.
  const done = clamp01((local - typed.typing) / Math.max(0.1, typed.at - typed.typing - 0.1));
  const text = letters.slice(0, Math.round(letters.length * done)).join('');
  const room = cw - 5.6 * u;
  // The direction follows the typed text, not the chat. While nothing is typed yet, the chat's
  // direction decides where the caret goes.
  const toLeft = text ? isRtl(text) : rtl;
  const width = measure(ctx, text, 0.78 * u);
  // Of a message that is longer than the field, the end is visible.
  const hidden = toLeft === rtl ? Math.max(0, width - room) : 0;
  // Only text that runs in the chat's direction has to be shifted. Text that runs the other way
  // ends at the starting side of the field, so its end is in view already.
  const start = px(k, 1.6 * u - hidden);
  ctx.save();
  ctx.beginPath();
  ctx.rect(sx(k, 1.3 * u, room + 0.6 * u), top, room + 0.6 * u, h);
  ctx.clip();
  write(k, text, start, middle, 0.78 * u, th.ink);
  ctx.restore();
  // The caret shows for a quarter of a second and hides for the next.
  if (Math.floor(4 * local) % 2 !== 0) return;
  const left = rtl ? start - width : start;
  const caret = Math.max(2, 0.05 * u);
  ctx.fillStyle = piece.accent;
  // Stands at the end of the text: on its left for text that runs to the left, otherwise on its
  // right.
  ctx.fillRect(toLeft ? left - 2 * caret : left + width + caret, top + 0.32 * h, caret, 0.36 * h);
}

function drawSend({ ctx, piece, rtl, icon }: MgKit, x: number, y: number, r: number): void {
  fillDisc(ctx, x, y, r, piece.accent);
  ctx.save();
  ctx.translate(x, y);
  // Mirrors the icon around the centre of the disc, which the translation has made the origin.
  if (rtl) ctx.scale(-1, 1);
  icon('send-horizontal', -0.57 * r, -0.57 * r, 1.14 * r, '#ffffff', { width: 2.2 });
  ctx.restore();
}

/** A row of the chat: the typing dots, or a message. `room` is its current height, which grows as it appears. */
type Row = {
  mine: boolean;
  w: number;
  h: number;
  room: number;
  scale: number;
  /**
   * The opacity for `withOpacity`. It is given as 2 * p, so it reaches 1 halfway through the
   * appearance and then goes above it.
   */
  shown: number;
  /**
   * Missing for the typing dots, which is how `drawRow` tells them from a message.
   */
  lines?: readonly string[];
};

/**
 * Gives the row as it is at this moment, or null if nothing shows yet. One's own message has no
 * row until it is sent; one from the other person shows dots from `typing` until `at`.
 */
function rowOf(k: MgKit, { text, mine, typing, at }: ChatScreenMessage, size: number): Row | null {
  const { ctx, local, cw } = k;
  const gap = 0.45 * size;
  const dots = { w: 3.4 * size, h: 2.1 * size };
  if (local < at) {
    if (mine || local < typing) return null;
    const p = clamp01((local - typing) / DOTS);
    // The room is complete at p ≈ 0.71, before the bubble has its final scale, so the rows above
    // stop moving first.
    const room = (dots.h + gap) * Math.min(1, 1.4 * p);
    return { mine, ...dots, room, scale: 0.5 + 0.5 * easeOutBack(p), shown: 2 * p };
  }
  const most = 0.68 * cw;
  // The 1.6 sizes are the padding, 0.8 on both sides. `drawRow` subtracts the same amount, so the
  // two must change together.
  const lines = wrap(ctx, text, size, most - 1.6 * size);
  const ticks = mine ? 1.1 * size : 0;
  // The 0 keeps the width finite when there are no lines, as `Math.max` of nothing is -Infinity.
  const widest = Math.max(0, ...lines.map((line) => measure(ctx, line, size)));
  const w = Math.min(most, widest + 1.6 * size) + ticks;
  const h = (1.3 * lines.length + 1) * size;
  const p = easeOut((local - at) / ARRIVING);
  const grown = Math.min(1, 1.4 * p);
  if (mine) return { mine, w, h, room: (h + gap) * grown, scale: 0.5 + 0.5 * easeOutBack(p), shown: 2 * p, lines };
  // An answer replaces the typing dots at once, without a gap.
  return { mine, w, h, room: dots.h + gap + (h - dots.h) * grown, scale: 0.8 + 0.2 * easeOutBack(p), shown: 1, lines };
}

function drawMessages(k: MgKit, messages: ChatScreenMessage[]): void {
  const { y0, ch } = k;
  const u = unit(k);
  const size = 0.9 * u;
  const rows = messages.flatMap((message) => rowOf(k, message, size) ?? []);
  const top = y0 + HEADER * ch + 0.6 * u;
  const bottom = y0 + ch - INPUT * ch - 0.4 * u;
  const total = rows.reduce((sum, { room }) => sum + room, 0);
  // The rows start below the header while they fit, and then move up so that the newest one ends
  // at `bottom`. With a top of 100 and a bottom of 500, a total of 300 starts at 100 and a total
  // of 450 at 50.
  let y = Math.min(top, bottom - total);
  for (const row of rows) {
    // A row above the card is not drawn, but its room still counts, or the later rows would move
    // up.
    if (y + row.h > y0) drawRow(k, row, y, size);
    y += row.room;
  }
}

function drawRow(k: MgKit, { mine, w, h, scale, shown, lines }: Row, y: number, size: number): void {
  const { ctx, piece, local, th, cw } = k;
  const u = unit(k);
  const x = mine ? cw - 0.8 * u - w : 0.8 * u;
  // The bubble grows out of its lower corner on the side of the person who writes.
  const [edge, foot] = [px(k, mine ? cw - 0.8 * u : 0.8 * u), y + h];
  withOpacity(ctx, shown, () => {
    ctx.translate(edge, foot);
    ctx.scale(scale, scale);
    ctx.translate(-edge, -foot);
    fillBox(ctx, sx(k, x, w), y, w, h, 0.8 * size, mine ? piece.accent : th.soft);
    if (!lines) {
      // The dots follow the same wave, each 0.9 radians behind the one before.
      for (const [i, along] of [0.28, 0.5, 0.72].entries()) {
        const high = 0.15 * size * Math.sin(9 * local - 0.9 * i);
        fillDisc(ctx, px(k, x + along * w), y + h / 2 + high, 0.16 * size, th.sub);
      }
      return;
    }
    // What remains for the words after the padding and, in one's own messages, the 1.1 sizes for
    // the ticks that `rowOf` added.
    const room = w - (mine ? 1.1 : 0) * size - 1.6 * size;
    const left = sx(k, x + 0.8 * size, room);
    // An English message in an Arabic chat begins at its left.
    const rtl = isRtl(lines.join());
    for (const [i, line] of lines.entries()) {
      // The first line has its middle at 1.15 sizes, which is half the height of a bubble with one
      // line: (1.3 + 1) / 2.
      const high = y + (1.15 + 1.3 * i) * size;
      write(k, line, rtl ? left + room : left, high, size, mine ? '#ffffff' : th.ink, { rtl, max: room + 1 });
    }
    if (!mine) return;
    const ticks = 0.8 * size;
    const end = sx(k, x + w - 0.45 * size - ticks, ticks);
    k.icon('check-check', end, y + h - 1.25 * size, ticks, 'rgba(255, 255, 255, 0.85)', { width: 2.4 });
  });
}
