/** Draws counters with a dial: a percentage, and a countdown. */

import { clamp01 } from '#shared/numbers.ts';
import { fillDisc, type MgKit, MONO, px, secondColor, shadowCard, withShadow, write } from '../drawing.ts';
import { type Count, writeNumber } from './count.ts';

/**
 * Canvas angles start at the right, so a quarter turn back is the top.
 */
const TOP = -Math.PI / 2;
const TURN = 2 * Math.PI;

/**
 * Strokes `share` of a full turn from the top, clockwise unless `backwards`. The radius is that of
 * the line's middle, so half the width lies on either side.
 */
function strokeArc(
  ctx: CanvasRenderingContext2D,
  [x, y, r]: [x: number, y: number, r: number],
  width: number,
  color: string | CanvasGradient,
  share = 1,
  backwards = false,
): void {
  ctx.beginPath();
  ctx.arc(x, y, r, TOP, TOP + (backwards ? -share : share) * TURN, backwards);
  ctx.lineCap = 'round';
  ctx.lineWidth = width;
  ctx.strokeStyle = color;
  ctx.stroke();
}

export function drawRing(k: MgKit, count: Count): void {
  const { ctx, piece, th, rtl, y0, cw, ch } = k;
  const { cx, value } = count;
  const r = 0.4 * Math.min(cw, ch);
  const cy = y0 + 0.46 * ch;
  // The ring covers 0.76 r to 0.96 r, within the disc of 1.12 r behind it.
  const [radius, width] = [0.86 * r, 0.2 * r];
  withShadow(ctx, 'rgba(0, 0, 0, 0.3)', 0.25 * r, 0, () => fillDisc(ctx, cx, cy, 1.12 * r, th.card));
  strokeArc(ctx, [cx, cy, radius], width, th.soft);

  const share = clamp01(value / 100);
  // The round ends would show as a dot even for a tiny share, so near 0 only the empty track is
  // visible.
  if (share > 0.001) {
    // The start and the end of the gradient meet under the round end of the line.
    const end = width / 2 / radius;
    // The round end reaches about 0.116 radians past the start of the arc, and the gradient is
    // turned by that angle.
    const colors = ctx.createConicGradient(TOP + (rtl ? end : -end), cx, cy);
    colors.addColorStop(0, piece.accent);
    colors.addColorStop(1, secondColor(piece));
    strokeArc(ctx, [cx, cy, radius], width, colors, share, rtl);
  }
  writeNumber(k, count, cx, cy - 0.08 * r, 0.46 * r, th.ink, { weight: 800, align: 'center', max: 1.3 * r });
  write(k, piece.title, cx, cy + 0.34 * r, 0.2 * r, th.sub, { weight: 600, align: 'center', max: 1.2 * r });
}

/** The number of last seconds that blink. */
const URGENT = 3;

export function drawCountdown(k: MgKit, count: Count): void {
  const { ctx, piece, th, local, x0, y0, cw, ch } = k;
  const { value } = count;
  shadowCard(k, x0 + 0.08 * cw, y0, 0.84 * cw, ch, 0.2 * ch, th.card);

  const r = 0.3 * ch;
  // The first part is the inset of the card, the second the margin inside it.
  const dial = 0.08 * cw + 0.12 * ch;
  const [x, y] = [px(k, dial + r), y0 + 0.5 * ch];
  strokeArc(ctx, [x, y, r], 0.22 * r, th.soft);
  // At a whole second, the dial is full. The small number is for rounding errors.
  const left = (value - 1e-6) % 1;
  // At 2.25 seconds, a quarter of the dial is left. At 0 the remainder is just below zero, so no
  // arc is drawn.
  if (left > 0) strokeArc(ctx, [x, y, r], 0.22 * r, piece.accent, left);
  k.icon('hourglass', x - 0.45 * r, y - 0.45 * r, 0.9 * r, th.ink);

  const column = dial + 2 * r + 0.12 * ch;
  // The texts end at 0.84 of the width, which leaves 0.08 free before the card's edge at 0.92.
  const max = 0.84 * cw - column;
  write(k, piece.title, px(k, column), y0 + 0.28 * ch, 0.11 * ch, th.sub, { weight: 600, max });
  // The colour changes every quarter of a second, so it blinks twice per second. At 0 the number
  // is no longer red.
  const red = value > 0 && value <= URGENT && Math.floor(4 * local) % 2 === 0;
  writeNumber(k, count, px(k, column), y0 + 0.58 * ch, 0.32 * ch, red ? '#ff4f5e' : th.ink, {
    ...{ weight: 800, family: MONO, max },
  });
}
