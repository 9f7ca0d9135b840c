/** Draws charts from lines such as "May: 67". The other files here have the different looks. */

import { type ChartStyle, uiStyle } from '#shared/pieces/kinds.ts';
import { chartRows } from '#shared/pieces/numbers.ts';
import { barTimes, CHART_FROM, pace } from '#shared/pieces/timing.ts';
import { type MgKit, type PieceMoment, px, shadowCard, write } from '../drawing.ts';
import { drawBars, drawSideBars } from './bars.ts';
import { drawArea, drawLine } from './lines.ts';
import { drawDonut, drawPie } from './pies.ts';
import { coloredRows, type Plot } from './plot.ts';

const LOOKS: Record<ChartStyle, (k: MgKit, plot: Plot) => void> = {
  bar: drawBars,
  hbar: drawSideBars,
  line: drawLine,
  area: drawArea,
  pie: drawPie,
  donut: drawDonut,
};

const PAD = 0.06;

export function drawChartCard(k: MgKit): void {
  const { piece, th, x0, y0, cw, ch } = k;
  const pad = PAD * cw;
  shadowCard(k, x0, y0, cw, ch, 0.05 * cw, th.card);
  write(k, piece.title, px(k, pad), y0 + 1.1 * pad, 0.05 * cw, th.ink, { weight: 800, max: cw - 2 * pad });
}

export function drawChart(k: MgKit): void {
  const { piece, x0, y0, cw, ch } = k;
  const pad = PAD * cw;
  const rows = coloredRows(k, chartRows(piece));
  if (rows.length === 0) return;
  const width = cw - 2 * pad;
  const plot: Plot = {
    rows,
    most: Math.max(1e-6, ...rows.map(({ value }) => Math.abs(value))),
    left: x0 + pad,
    top: y0 + (piece.title ? 2.3 : 1) * pad,
    width,
    bottom: y0 + ch - 1.4 * pad,
    size: Math.min(0.036 * cw, (0.32 * width) / rows.length),
  };
  const style = uiStyle(piece) ?? '';
  const look = Object.hasOwn(LOOKS, style) ? LOOKS[style as ChartStyle] : drawPie;
  look(k, plot);
}

export function chartMoment({ piece, local, duration }: PieceMoment): number {
  const grown = (CHART_FROM + barTimes(piece, duration, 1).each) / pace(piece);
  return Math.round(60 * Math.min(local, grown));
}
