/** Draws line charts and area charts. The line is drawn in the reading direction. */

import type { Point } from '#shared/geometry.ts';
import { smoothstep } from '#shared/motion/easing.ts';
import { clamp, clamp01 } from '#shared/numbers.ts';
import { chartGrow } from '#shared/pieces/timing.ts';
import { acrossGradient, alpha, fillDisc, type MgKit, measure, secondColor, withOpacity, write } from '../drawing.ts';
import { chartNumber, columnAt, drawAxes, fitNumbers, type Plot } from './plot.ts';

export function drawLine(k: MgKit, plot: Plot): void {
  drawCurve(k, plot, 0.22);
}

export function drawArea(k: MgKit, plot: Plot): void {
  drawCurve(k, plot, 0.55);
}

/** A point starts to appear this share of the chart before the line reaches it. */
const AHEAD = 0.04;

function drawCurve(k: MgKit, whole: Plot, tint: number): void {
  const { ctx, piece, local, duration, th, rtl, y0, cw, ch } = k;
  const plot = drawAxes(k, whole);
  const { rows, most, left, top, width, bottom, size } = plot;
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
  traceChartLine(ctx, points);
  ctx.lineTo(last.x, bottom);
  ctx.lineTo(first.x, bottom);
  ctx.fillStyle = fill;
  ctx.fill();
  traceChartLine(ctx, points);
  ctx.lineWidth = thick;
  ctx.lineCap = ctx.lineJoin = 'round';
  ctx.strokeStyle = acrossGradient(k, left, width, piece.accent, secondColor(piece));
  ctx.stroke();
  ctx.restore();

  const numbers = fitNumbers(k, plot, size, (0.94 * width) / rows.length);
  const texts = rows.map(({ value }) => chartNumber(k, value));
  const sizes = texts.map((text) => ({ w: measure(ctx, text, numbers.size, 800), h: numbers.size }));
  const places = placeNumbers(k, plot, points, sizes);
  for (const [i, { color }] of rows.entries()) {
    const { x, y } = points[i]!;
    const along = i / Math.max(1, rows.length - 1);
    withOpacity(ctx, clamp01(1 + (grown - along) / AHEAD), () => {
      fillDisc(ctx, x, y, DOT * cw, color);
      fillDisc(ctx, x, y, 0.6 * DOT * cw, piece.theme === 'glass' ? '#ffffff' : th.card);
      const place = places[i]!;
      write(k, texts[i]!, place.x, place.y, numbers.size, th.ink, { weight: 800, align: 'center' });
    });
  }
}

/** The radius of a point, as a share of the card's width. */
const DOT = 0.0175;
/** The line between two points is checked in so many steps. */
const STEPS = 16;

type Box = { w: number; h: number };

/** Returns the places of the points' numbers. Each is as near to its point as possible without touching the line. */
function placeNumbers({ x0, cw }: MgKit, { top, bottom, size }: Plot, points: Point[], boxes: Box[]): Point[] {
  const line = points.flatMap((to, i) => {
    const from = points[i - 1];
    return from ? Array.from({ length: STEPS }, (_, step) => pointOnCurve(from, to, (step + 1) / STEPS)) : [to];
  });
  const gap = 0.3 * size;
  const placed: (Point & Box)[] = [];
  for (const [i, point] of points.entries()) {
    const { w, h } = boxes[i]!;
    const choices = [0, -0.5, 0.5].flatMap((aside) => {
      const x = clamp(point.x + aside * w, x0 + w / 2 + gap, x0 + cw - w / 2 - gap);
      const near = line.filter((at) => Math.abs(at.x - x) < w / 2 + gap).map(({ y }) => y);
      const above = Math.min(point.y - DOT * cw, ...near) - gap - h / 2;
      const below = Math.max(point.y + DOT * cw, ...near) + gap + h / 2;
      return [above, below].map((y) => ({ x, y, w, h }));
    });
    const isFree = ({ x, y }: Point) =>
      y + h / 2 < bottom &&
      y - h / 2 > top - size &&
      placed.every((other) => Math.abs(other.x - x) > (other.w + w) / 2 || Math.abs(other.y - y) > h);
    const far = ({ x, y }: Point) => Math.hypot(x - point.x, y - point.y);
    const free = choices.filter(isFree).sort((a, b) => far(a) - far(b));
    placed.push(free[0] ?? choices[0]!);
  }
  return placed;
}

/** Returns the point at `t` between two points of the chart, on the curve that `traceChartLine` draws. */
function pointOnCurve(from: Point, to: Point, t: number): Point {
  return {
    x: from.x + (to.x - from.x) * (1.5 * t * (1 - t) + t ** 3),
    y: from.y + (to.y - from.y) * smoothstep(t),
  };
}

/**
 * Begins a path through the points. It is horizontal at each of them, so that it never goes above or below the values.
 */
function traceChartLine(ctx: CanvasRenderingContext2D, points: Point[]): void {
  ctx.beginPath();
  for (const [i, { x, y }] of points.entries()) {
    const before = points[i - 1];
    if (!before) ctx.moveTo(x, y);
    else ctx.bezierCurveTo((before.x + x) / 2, before.y, (before.x + x) / 2, y, x, y);
  }
}
