/** Draws pie charts and donut charts, which open like a fan. */

import { chartGrow, seg } from '#shared/pieces/timing.ts';
import { digitsOf, fillBox, type MgKit, mix, px, rgbTextToHex, sx, withOpacity, write } from '../drawing.ts';
import { chartNumber, fitLabels, type Plot, type PlotRow } from './plot.ts';

export function drawPie(k: MgKit, plot: Plot): void {
  drawWedges(k, plot, 0, 0.64);
}

/**
 * The total sits in the hole and counts up with the same growth that opens the fan. The wedges
 * come first, since they return the circle that both texts are placed and sized by.
 */
export function drawDonut(k: MgKit, plot: Plot): void {
  const { piece, local, duration, th, rtl } = k;
  const { x, y, r } = drawWedges(k, plot, 0.58, 0.79);
  const total = plot.rows.reduce((sum, { value }) => sum + value, 0);
  // The hole is 1.16 r wide, so this limit keeps the number off the ring.
  const number = { weight: 800, align: 'center', whole: true, max: 1.05 * r } as const;
  write(k, chartNumber(k, total, chartGrow(piece, local, duration)), x, y - 0.05 * r, 0.24 * r, th.ink, number);
  write(k, rtl ? 'الإجمالي' : 'Total', x, y + 0.2 * r, 0.11 * r, th.sub, { weight: 600, align: 'center' });
}

/** Smaller shares have no room for their percentage. */
const SMALLEST_WRITTEN = 0.06;

/** Returns the circle. `hole` is its inner radius, and `middle` the radius of the percentages, as shares of its own. */
function drawWedges(k: MgKit, plot: Plot, hole: number, middle: number): { x: number; y: number; r: number } {
  const { ctx, piece, local, duration, th, rtl, x0, cw } = k;
  const { top, width } = plot;
  // Every second colour is lighter, so that neighbours are easy to tell apart.
  const rows = plot.rows.map((row, i) =>
    i % 2 === 0 ? row : { ...row, color: rgbTextToHex(mix(row.color, '#ffffff', 0.3)) },
  );

  // The legend goes first, because its top decides how much height is left for the circle.
  const high = drawLegend(k, rows, plot) - top;
  const grown = chartGrow(piece, local, duration);
  const circle = { x: x0 + cw / 2, y: top + 0.48 * high, r: 0.47 * Math.min(width, high) };
  const { x, y, r } = circle;
  // Nothing is open yet, but the caller still needs the circle to place its texts.
  if (grown === 0) return circle;

  // Negative values count as 0. If nothing is positive, the 1 avoids a division by zero, and all
  // rows are skipped below.
  const total = rows.reduce((sum, { value }) => sum + Math.max(0, value), 0) || 1;
  const way = (rtl ? -2 : 2) * Math.PI;
  let passed = 0;
  for (const { value, color } of rows) {
    const share = Math.max(0, value) / total;
    if (share === 0) continue;
    // Start and angle both scale with the growth, so the wedges stay joined while the fan opens.
    // With shares of 0.25 and 0.75 at half growth, the second wedge starts 45 degrees after the
    // top and ends at 180.
    const from = -Math.PI / 2 + passed * grown * way;
    const angle = share * grown * way;
    passed += share;

    ctx.beginPath();
    ctx.arc(x, y, r, from, from + angle, rtl);
    // A single row with everything closes the full circle. Without this jump, the outline would
    // show a seam from the outer edge to the inner one.
    if (share * grown === 1) ctx.moveTo(x + hole * r, y);
    // The inner arc runs back the other way, which leaves the hole open. With a hole of 0, it
    // shrinks to the centre and gives a plain wedge.
    ctx.arc(x, y, hole * r, from + angle, from, !rtl);
    ctx.closePath();
    ctx.fillStyle = color;
    ctx.fill();
    ctx.lineWidth = Math.max(2, 0.025 * r);
    ctx.lineJoin = 'round';
    // An outline in the card's colour looks like a gap between neighbours.
    ctx.strokeStyle = th.card;
    ctx.stroke();

    if (share <= SMALLEST_WRITTEN) continue;
    const [cos, sin] = [Math.cos(from + angle / 2), Math.sin(from + angle / 2)];
    // Each share is rounded by itself, so three equal rows show 33% each, which adds up to 99.
    const percent = digitsOf(k, `${Math.round(100 * share)}%`);
    withOpacity(ctx, seg(grown, 0.9, 1), () =>
      write(k, percent, x + middle * r * cos, y + middle * r * sin, 0.12 * r, '#ffffff', {
        weight: 800,
        align: 'center',
      }),
    );
  }
  return circle;
}

/** Draws the legend, and returns its top. */
function drawLegend(k: MgKit, rows: PlotRow[], plot: Plot): number {
  const { left, width, size } = plot;
  const { ctx, th, x0, y0, ch } = k;
  const pad = left - x0;
  const step = 1.7 * size;
  // The middle of the first line, counted up from the bottom. Two entries share a line, so five
  // rows need three lines and start two steps higher.
  const first = y0 + ch - pad - 0.4 * size - step * (Math.ceil(rows.length / 2) - 1);
  const labels = fitLabels(k, plot, 0.9 * size, width / 2 - 2 * size);
  for (const [i, { color }] of rows.entries()) {
    const x = pad + ((i % 2) * width) / 2;
    const y = first + step * Math.floor(i / 2);
    fillBox(ctx, sx(k, x, 0.8 * size), y - 0.4 * size, 0.8 * size, 0.8 * size, 0.2 * size, color);
    write(k, labels.texts[i]!, px(k, x + 1.2 * size), y, labels.size, th.ink, { weight: 600 });
  }
  return first - size;
}
