/** Draws bar charts, with vertical or horizontal bars, which grow one after another. */

import { clamp01 } from '#shared/numbers.ts';
import { chartGrow } from '#shared/pieces/timing.ts';
import { acrossGradient, alpha, fillBox, type MgKit, px, sx, withOpacity, write } from '../drawing.ts';
import { chartNumber, columnAt, drawAxes, fitLabels, fitNumbers, type Plot } from './plot.ts';

export function drawBars(k: MgKit, whole: Plot): void {
  const { ctx, piece, local, duration, th } = k;
  const plot = drawAxes(k, whole);
  const { rows, most, top, width, bottom, size } = plot;
  const column = width / rows.length;
  const w = Math.min(0.56 * column, 0.26 * width);
  const numbers = fitNumbers(k, plot, size, 0.94 * column);
  for (const [i, { value, color }] of rows.entries()) {
    const grown = chartGrow(piece, local, duration, i, rows.length);
    const full = ((bottom - top - 2.4 * size) * Math.max(0, value)) / most;
    const h = full * grown;
    const x = columnAt(k, plot, i);
    if (h > 0.5) {
      const fill = ctx.createLinearGradient(0, bottom - full, 0, bottom);
      fill.addColorStop(0, color);
      fill.addColorStop(1, alpha(piece.accent, 0.55));
      const r = Math.min(0.18 * w, h);
      ctx.beginPath();
      ctx.roundRect(x - w / 2, bottom - h, w, h, [r, r, 0, 0]);
      ctx.fillStyle = fill;
      ctx.fill();
    }
    if (grown <= 0.05) continue;
    const number = { weight: 800, align: 'center', steady: true } as const;
    withOpacity(ctx, clamp01(1.5 * grown), () =>
      write(k, chartNumber(k, value, grown), x, bottom - h - 0.8 * size, numbers.size, th.ink, number),
    );
  }
}

/** The largest height of a row, as a share of the plot's height. */
const HIGHEST_ROW = 0.25;

export function drawSideBars(k: MgKit, plot: Plot): void {
  const { ctx, piece, local, duration, th, x0, cw } = k;
  const { rows, most, left, top, width, bottom } = plot;
  const pad = left - x0;
  const high = Math.min((bottom - top) / rows.length, HIGHEST_ROW * (bottom - top));
  const first = (top + bottom - high * rows.length) / 2;
  // With many rows, the letters must still be large enough to read.
  const size = Math.max(0.3 * high, Math.min(0.5 * high, 0.026 * cw));
  const names = fitLabels(k, plot, size, 0.32 * width - 0.6 * size);
  const labels = names.width + 0.8 * size;
  const numbers = fitNumbers(k, plot, size, Math.max(4.8 * size, 0.25 * width));
  const track = width - labels - numbers.width - 0.5 * size;
  for (const [i, { value, color }] of rows.entries()) {
    const grown = chartGrow(piece, local, duration, i, rows.length);
    const h = 0.62 * high;
    const y = first + i * high + 0.18 * high;
    const middle = y + h / 2;
    write(k, names.texts[i]!, px(k, pad), middle, names.size, th.ink, { weight: 600 });
    fillBox(ctx, sx(k, pad + labels, track), y, track, h, 0.3 * h, th.soft);
    const w = (track * Math.max(0, value) * grown) / most;
    if (w > 1) {
      const x = sx(k, pad + labels, w);
      fillBox(ctx, x, y, w, h, 0.3 * h, acrossGradient(k, x, w, alpha(piece.accent, 0.7), color));
    }
    withOpacity(ctx, clamp01(1.5 * grown), () =>
      write(k, chartNumber(k, value, grown), px(k, pad + labels + w + 0.5 * size), middle, numbers.size, th.ink, {
        ...{ weight: 800, steady: true },
      }),
    );
  }
}
