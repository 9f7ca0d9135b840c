/** Charts of a line that is drawn from where reading starts, and of the area below it. */

import { clamp01 } from '#shared/color/rgb.ts';
import { chartGrow } from '#shared/pieces/timing.ts';
import { acrossGradient, alpha, disc, faded, fillBox, type MgKit, measure, secondColor, write } from '../drawing.ts';
import { chartNumber, columnAt, drawGrid, drawLabels, fitNumbers, type Plot, type Row } from './plot.ts';

type Point = { x: number; y: number };

export function drawLine(k: MgKit, plot: Plot): void {
  drawCurve(k, plot, 0.22);
}

export function drawArea(k: MgKit, plot: Plot): void {
  drawCurve(k, plot, 0.55);
}

/** The share of the way that a point begins to appear before the line is there. */
const AHEAD = 0.04;

function drawCurve(k: MgKit, plot: Plot, tint: number): void {
  const { ctx, piece, local, duration, th, rtl, y0, cw, ch } = k;
  const { rows, most, left, top, width, bottom, size } = plot;
  drawGrid(k, plot);
  drawLabels(k, plot);
  const grown = chartGrow(piece, local, duration);
  const high = bottom - top - 2.4 * size;
  const points = rows.map(({ value }, i) => ({
    x: columnAt(k, plot, i),
    y: bottom - (high * Math.max(0, value)) / most,
  }));
  const [first, last] = [points[0]!, points.at(-1)!];

  const thick = Math.max(2, 0.01 * cw);
  const reach = Math.abs(last.x - first.x) * grown + thick;
  ctx.save();
  ctx.beginPath();
  ctx.rect(rtl ? first.x - reach : first.x - thick, y0, reach + thick, ch);
  ctx.clip();
  const fill = ctx.createLinearGradient(0, top, 0, bottom);
  fill.addColorStop(0, alpha(piece.accent, tint));
  fill.addColorStop(1, alpha(piece.accent, 0));
  trace(ctx, points);
  ctx.lineTo(last.x, bottom);
  ctx.lineTo(first.x, bottom);
  ctx.fillStyle = fill;
  ctx.fill();
  trace(ctx, points);
  ctx.lineWidth = thick;
  ctx.lineCap = ctx.lineJoin = 'round';
  ctx.strokeStyle = acrossGradient(k, left, width, piece.accent, secondColor(piece));
  ctx.stroke();
  ctx.restore();

  const glass = piece.theme === 'glass';
  const numbers = fitNumbers(k, plot, size, (0.94 * width) / rows.length);
  for (const [i, { value, color }] of rows.entries()) {
    const { x, y } = points[i]!;
    const along = i / Math.max(1, rows.length - 1);
    faded(ctx, clamp01(1 + (grown - along) / AHEAD), () => {
      const number = chartNumber(k, value);
      const below = isValley(rows, i) && y + 1.7 * size < bottom;
      const middle = y + (below ? 1.1 : -1.1) * size;
      if (!below && !glass) {
        // The line may rise through a wide number.
        const [w, h] = [measure(ctx, number, numbers.size, 800) + 0.3 * size, 1.2 * numbers.size];
        fillBox(ctx, x - w / 2, middle - h / 2, w, h, 0.4 * h, alpha(th.card, 0.8));
      }
      disc(ctx, x, y, 0.0175 * cw, color);
      disc(ctx, x, y, 0.0105 * cw, glass ? '#ffffff' : th.card);
      write(k, number, x, middle, numbers.size, th.ink, { weight: 800, align: 'center' });
    });
  }
}

/** There the line rises on both sides of a number that stands above its point. */
function isValley(rows: Row[], i: number): boolean {
  const [before, after] = [rows[i - 1], rows[i + 1]];
  return !!before && !!after && Math.max(rows[i]!.value, 0) < Math.min(before.value, after.value);
}

/** Level at each point, so that no value seems passed. */
function trace(ctx: CanvasRenderingContext2D, points: Point[]): void {
  ctx.beginPath();
  for (const [i, { x, y }] of points.entries()) {
    const before = points[i - 1];
    if (!before) ctx.moveTo(x, y);
    else ctx.bezierCurveTo((before.x + x) / 2, before.y, (before.x + x) / 2, y, x, y);
  }
}
