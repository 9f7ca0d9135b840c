/** Draws counters on a card: a progress bar, money and a statistic with a curve, and a stopwatch. */

import { clamp, clamp01 } from '#shared/numbers.ts';
import {
  acrossGradient,
  digitsOf,
  fillBox,
  fitLine,
  type MgKit,
  MONO,
  px,
  secondColor,
  shadowCard,
  sx,
  write,
} from '../drawing.ts';
import { type Count, countGrowOf, writeNumber } from './count.ts';

const GREEN = '#1fb978';

/**
 * The value is read as a percentage, whatever the final number is. The bubble with the number
 * follows the end of the bar.
 */
export function drawBar(k: MgKit, count: Count): void {
  const { ctx, piece, th, x0, y0, cw, ch } = k;
  const { accent } = piece;
  const pad = 0.16 * ch;
  shadowCard(k, x0, y0 + 0.04 * ch, cw, 0.88 * ch, 0.16 * ch, th.card);
  write(k, piece.title, px(k, pad), y0 + 0.235 * ch, 0.13 * ch, th.ink, { weight: 700, max: cw - 2 * pad });

  const [x, y, w, h] = [x0 + pad, y0 + 0.6 * ch, cw - 2 * pad, 0.16 * ch];
  fillBox(ctx, x, y, w, h, h / 2, th.soft);
  // A value of 40 fills 0.4 of the track. Below 0 it stays empty, and above 100 it stays full,
  // while the bubble still shows the real number.
  const filled = w * clamp01(count.value / 100);
  // The gradient spans the whole track, so a growing bar uncovers its colours instead of
  // stretching them.
  const colors = acrossGradient(k, x, w, accent, secondColor(piece));
  if (filled > 1) fillBox(ctx, sx(k, pad, filled), y, filled, h, h / 2, colors);

  const bubble = 0.4 * ch;
  // The bubble is centred on the end of the bar, but stays within the track. At 0 or 100, it is
  // flush with the track's edge.
  const left = clamp(px(k, pad + filled) - bubble / 2, x, x + w - bubble);
  fillBox(ctx, left, y - 0.26 * ch, bubble, 0.2 * ch, 0.08 * ch, accent);
  writeNumber(k, count, left + bubble / 2, y - 0.16 * ch, 0.11 * ch, '#ffffff', {
    ...{ weight: 800, align: 'center', max: 0.9 * bubble },
  });
}

export function drawMoney(k: MgKit, count: Count): void {
  const { y0, cw, ch } = k;
  const pad = 0.14 * ch;
  const arrow = 0.2 * ch;
  // The sum also paints the card, so it must come before the arrow. The number leaves room for the
  // arrow and a gap of 0.3 of its size.
  drawSum(k, count, GREEN, GREEN, cw - 2 * pad - 1.3 * arrow);
  k.icon('arrow-up-right', sx(k, cw - pad - arrow, arrow), y0 + 0.38 * ch, arrow, GREEN, { width: 2.8 });
}

export function drawStat(k: MgKit, count: Count): void {
  const { ctx, piece, th, y0, cw, ch } = k;
  const pad = 0.14 * ch;
  const change = digitsOf(k, piece.extra);
  const words = { weight: 700, max: 0.4 * cw };
  // The chip is as wide as its text plus 0.18 of the height for the icon on the left and 0.07 for
  // the margin on the right. Without a text it takes no room from the title.
  const chip = change ? fitLine(ctx, change, 0.1 * ch, words).width + 0.25 * ch : 0;
  drawSum(k, count, th.ink, piece.accent, cw - 2 * pad, chip);
  if (!change) return;
  const left = sx(k, cw - pad - chip, chip);
  fillBox(ctx, left, y0 + 0.12 * ch, chip, 0.16 * ch, 0.08 * ch, 'rgba(31, 185, 120, 0.16)');
  k.icon('trending-up', left + 0.05 * ch, y0 + 0.145 * ch, 0.11 * ch, GREEN, { width: 2.6 });
  write(k, change, left + 0.18 * ch, y0 + 0.2 * ch, 0.1 * ch, GREEN, { ...words, rtl: false });
}

/** The heights of the curve, at equal distances. */
const CURVE = [0.1, 0.25, 0.18, 0.42, 0.38, 0.62, 0.55, 0.85, 0.78, 1];

/** `room` is the width for the number, and `beside` the width of what is at the end of the title's line. */
function drawSum(k: MgKit, count: Count, color: string, line: string, room: number, beside = 0): void {
  const { ctx, piece, th, x0, y0, cw, ch } = k;
  const pad = 0.14 * ch;
  shadowCard(k, x0, y0, cw, ch, 0.16 * ch, th.card);
  // This leaves both margins and a gap of half a margin before the chip.
  const titleRoom = Math.min(0.6 * cw, cw - 2.5 * pad - beside);
  write(k, piece.title, px(k, pad), y0 + 0.2 * ch, 0.11 * ch, th.sub, { weight: 600, max: titleRoom });
  writeNumber(k, count, px(k, pad), y0 + 0.48 * ch, 0.27 * ch, color, {
    ...{ weight: 800, max: room },
  });

  const width = 0.022 * ch;
  const w = cw - 2 * pad;
  ctx.save();
  ctx.beginPath();
  // The curve is uncovered by a clip that widens with the count. It reaches one line width past
  // both ends, so that the round ends aren't cut off.
  ctx.rect(x0 + pad - width, y0, (w + 2 * width) * countGrowOf(k, count), ch);
  ctx.clip();
  // A new path is needed here, or the clip's rectangle would be stroked too.
  ctx.beginPath();
  for (const [i, high] of CURVE.entries()) {
    // Higher entries go further up: 0.1 lies at 0.842 of the card's height, and 1 at 0.68.
    ctx.lineTo(x0 + pad + (w * i) / (CURVE.length - 1), y0 + (0.86 - 0.18 * high) * ch);
  }
  ctx.lineWidth = width;
  ctx.lineCap = ctx.lineJoin = 'round';
  ctx.strokeStyle = line;
  ctx.stroke();
  ctx.restore();
}

export function drawTimer(k: MgKit, count: Count): void {
  const { piece, th, rtl, x0, y0, cw, ch } = k;
  // The radius is half of the box's height, which makes its ends round.
  shadowCard(k, x0 + 0.04 * cw, y0 + 0.06 * ch, 0.92 * cw, 0.88 * ch, 0.44 * ch, th.card);
  const size = 0.3 * ch;
  k.icon('timer', sx(k, 0.04 * cw + 0.16 * ch, size), y0 + 0.35 * ch, size, piece.accent, { width: 2.4 });
  // Number and title move away from the icon, which is at the side where reading starts.
  const middle = count.cx + (rtl ? -0.45 : 0.45) * size;
  writeNumber(k, count, middle, y0 + 0.46 * ch, 0.22 * ch, th.ink, {
    ...{ weight: 700, family: MONO, align: 'center', max: 0.66 * cw },
  });
  write(k, piece.title, middle, y0 + 0.74 * ch, 0.09 * ch, th.sub, { weight: 600, align: 'center', max: 0.6 * cw });
}
