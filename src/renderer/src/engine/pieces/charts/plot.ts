/** What all looks of a chart share: its rows with their colours, the place to draw them in, and how its numbers are written. */

import { clamp } from '#shared/numbers.ts';
import { type ChartRow, formatNumber } from '#shared/pieces/numbers.ts';
import { cutToFit, type MgKit, measure, mix, rgbTextToHex, secondColor, write } from '../drawing.ts';

export type PlotRow = ChartRow & { color: string };

export type Plot = {
  rows: PlotRow[];
  /** The largest value of either sign. */
  most: number;
  left: number;
  top: number;
  width: number;
  bottom: number;
  /** Of the letters in its columns. */
  size: number;
};

export function coloredRows({ piece }: MgKit, rows: ChartRow[]): PlotRow[] {
  const last = Math.max(1, rows.length - 1);
  return rows.map((row, i) => ({ ...row, color: rgbTextToHex(mix(piece.accent, secondColor(piece), i / last)) }));
}

/** As it stands when it has `grown` so far. What is below 100 has a decimal unless it becomes a whole number. */
export function chartNumber({ piece }: MgKit, value: number, grown = 1): string {
  return formatNumber(value * grown, piece, Number.isInteger(value) || Math.abs(value) >= 100 ? 0 : 1);
}

/** The size at which each row's number fits into `max` all the time that it grows, and how wide the widest becomes. */
export function fitNumbers(k: MgKit, { rows }: Plot, size: number, max: number): { size: number; width: number } {
  // While it grows, it has wide digits.
  const longest = rows.map(({ value }) => chartNumber(k, value).replace(/\d/g, '0'));
  const widest = Math.max(...longest.map((number) => measure(k.ctx, number, size, 800)));
  return { size: size * Math.min(1, max / widest), width: Math.min(max, widest) };
}

/** The middle of column `i`: the first one stands where reading starts. */
export function columnAt({ rtl }: MgKit, { rows, left, width }: Plot, i: number): number {
  const share = (i + 0.5) / rows.length;
  return left + width * (rtl ? 1 - share : share);
}

/** Labels shrink by so much before they are cut. */
const LEAST_LABEL = 0.75;

/** The rows' labels within `max`, all of one size: that of the widest, of which a long one is cut. */
export function fitLabels({ ctx }: MgKit, { rows }: Plot, wanted: number, max: number) {
  const widthAt = (size: number, label: string) => measure(ctx, label, size, 600);
  const widest = Math.max(...rows.map(({ label }) => widthAt(wanted, label)));
  const size = wanted * clamp(max / widest, LEAST_LABEL, 1);
  // Sizes are rounded.
  const texts = rows.map(({ label }) => (widthAt(size, label) > 1.01 * max ? cutToFit(ctx, label, max) : label));
  return { size, texts, width: Math.min(max, widest * (size / wanted)) };
}

/** Labels that would have to be smaller, as a share of the card's width, or cut, are turned by so many radians. */
const SMALLEST = 0.019;
const TURN = 0.9;

/** Draws the grid and the labels below the columns. Returns the plot that they leave. */
export function drawAxes(k: MgKit, whole: Plot): Plot {
  const { ctx, th, rtl, x0, cw } = k;
  const { rows, left, width } = whole;
  const pad = left - x0;
  const column = width / rows.length;
  const side = fitLabels(k, whole, 0.85 * whole.size, 0.92 * column);
  const isTurned = side.size < SMALLEST * cw || rows.some(({ label }, i) => side.texts[i] !== label);
  // The first one reaches towards the card's edge.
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
