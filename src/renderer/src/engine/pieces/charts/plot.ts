/** What all charts share: their rows with colours, the area to draw in, and their numbers, labels and axes. */

import { clamp } from '#shared/numbers.ts';
import { type ChartRow, formatNumber } from '#shared/pieces/numbers.ts';
import { cutToFit, type MgKit, measure, mix, rgbTextToHex, secondColor, write } from '../drawing.ts';

export type PlotRow = ChartRow & { color: string };

export type Plot = {
  rows: PlotRow[];
  /** The largest absolute value. */
  most: number;
  left: number;
  top: number;
  width: number;
  bottom: number;
  /** The font size in the columns. */
  size: number;
};

export function coloredRows({ piece }: MgKit, rows: ChartRow[]): PlotRow[] {
  const last = Math.max(1, rows.length - 1);
  return rows.map((row, i) => ({ ...row, color: rgbTextToHex(mix(piece.accent, secondColor(piece), i / last)) }));
}

/** Returns the number of a row while it grows. `grown` is the progress. Fractions below 100 have one decimal. */
export function chartNumber({ piece }: MgKit, value: number, grown = 1): string {
  return formatNumber(value * grown, piece, Number.isInteger(value) || Math.abs(value) >= 100 ? 0 : 1);
}

/** Returns the font size at which all numbers fit into `max` while they grow, and the width of the widest. */
export function fitNumbers(k: MgKit, { rows }: Plot, size: number, max: number): { size: number; width: number } {
  // While it grows, a number can have wider digits than at the end.
  const longest = rows.map(({ value }) => chartNumber(k, value).replace(/\d/g, '0'));
  const widest = Math.max(...longest.map((number) => measure(k.ctx, number, size, 800)));
  return { size: size * Math.min(1, max / widest), width: Math.min(max, widest) };
}

/** Returns the middle of column `i`. The first one is where reading starts. */
export function columnAt({ rtl }: MgKit, { rows, left, width }: Plot, i: number): number {
  const share = (i + 0.5) / rows.length;
  return left + width * (rtl ? 1 - share : share);
}

/** Labels shrink down to this before they are cut. */
const LEAST_LABEL = 0.75;

/** Fits the labels of the rows into `max`. They all get the same font size, and long ones are cut. */
export function fitLabels({ ctx }: MgKit, { rows }: Plot, wanted: number, max: number) {
  const widthAt = (size: number, label: string) => measure(ctx, label, size, 600);
  const widest = Math.max(...rows.map(({ label }) => widthAt(wanted, label)));
  const size = wanted * clamp(max / widest, LEAST_LABEL, 1);
  // Font sizes are rounded, so a label can be a little too wide.
  const texts = rows.map(({ label }) => (widthAt(size, label) > 1.01 * max ? cutToFit(ctx, label, max) : label));
  return { size, texts, width: Math.min(max, widest * (size / wanted)) };
}

/** Labels that would be smaller than this share of the card's width, or cut, are rotated by `TURN` radians. */
const SMALLEST = 0.019;
const TURN = 0.9;

/** Draws the grid, and the labels below the columns. Returns the rest of the plot. */
export function drawAxes(k: MgKit, whole: Plot): Plot {
  const { ctx, th, rtl, x0, cw } = k;
  const { rows, left, width } = whole;
  const pad = left - x0;
  const column = width / rows.length;
  const side = fitLabels(k, whole, 0.85 * whole.size, 0.92 * column);
  const isTurned = side.size < SMALLEST * cw || rows.some(({ label }, i) => side.texts[i] !== label);
  // The first rotated label extends towards the edge of the card.
  const most = (0.8 * pad + column / 2) / Math.cos(TURN);
  const { size, texts, width: longest } = isTurned ? fitLabels(k, whole, whole.size, most) : side;
  const high = isTurned ? longest * Math.sin(TURN) + 1.2 * size : 0;
  const plot = { ...whole, bottom: whole.bottom - Math.max(0, high - pad) };

  drawGrid(k, plot);
  for (const [i, text] of texts.entries()) {
    ctx.save();
    ctx.translate(columnAt(k, plot, i), plot.bottom + (isTurned ? 1.05 : 0.85) * whole.size);
    if (isTurned) ctx.rotate(rtl ? TURN : -TURN);
    write(k, text, 0, 0, size, th.sub, { weight: 600, align: isTurned ? 'end' : 'center' });
    ctx.restore();
  }
  return plot;
}

function drawGrid({ ctx, th }: MgKit, { left, top, width, bottom, size }: Plot): void {
  ctx.fillStyle = th.line;
  const thick = Math.max(1, 0.04 * size);
  for (let i = 0; i < 4; i++) {
    ctx.fillRect(left, bottom - ((bottom - top - 2 * size) * i) / 3 - thick / 2, width, thick);
  }
}
