/** What all looks of a chart share: its rows with their colours, the place to draw them in, and how its numbers are written. */

import { type ChartRow, formatNumber } from '#shared/pieces/numbers.ts';
import { type MgKit, measure, mix, rgbHex, secondColor, write } from '../drawing.ts';

export type Row = ChartRow & { color: string };

export type Plot = {
  rows: Row[];
  /** The largest value of either sign. */
  most: number;
  left: number;
  top: number;
  width: number;
  bottom: number;
  /** Of the letters in its columns. */
  size: number;
};

export function rowsOf({ piece }: MgKit, rows: ChartRow[]): Row[] {
  const last = Math.max(1, rows.length - 1);
  return rows.map((row, i) => ({ ...row, color: rgbHex(mix(piece.accent, secondColor(piece), i / last)) }));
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

export function drawGrid({ ctx, th }: MgKit, { left, top, width, bottom, size }: Plot): void {
  ctx.fillStyle = th.line;
  const thick = Math.max(1, 0.04 * size);
  for (let i = 0; i < 4; i++) {
    ctx.fillRect(left, bottom - ((bottom - top - 2 * size) * i) / 3 - thick / 2, width, thick);
  }
}

export function drawLabels(k: MgKit, plot: Plot): void {
  const { rows, width, bottom, size } = plot;
  const options = { weight: 600, align: 'center', max: (0.9 * width) / rows.length } as const;
  for (const [i, { label }] of rows.entries()) {
    write(k, label, columnAt(k, plot, i), bottom + 0.85 * size, 0.85 * size, k.th.sub, options);
  }
}
