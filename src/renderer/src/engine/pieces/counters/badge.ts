/** Draws a counter on a rosette, which turns upright while it counts, and ends with a burst. */

import { shortNumber } from '#shared/pieces/numbers.ts';
import { countGrow } from '#shared/pieces/timing.ts';
import { digitsOf, fillDisc, type MgKit, secondColor, withShadow, write } from '../drawing.ts';
import type { Count } from './count.ts';

/** The duration of the burst, in seconds. */
export const BURST = 0.7;
const SPARKS = 14;
/**
 * Odd corners lie further in, so 36 corners make 18 tips. The number must be even, or two tips
 * would meet where the outline closes.
 */
const POINTS = 36;

export function drawBadge(k: MgKit, count: Count): void {
  const { ctx, piece, local, duration, y0, cw, ch } = k;
  const { accent, prefix = '', suffix = '' } = piece;
  const { cx, landed, pop, value } = count;
  const r = 0.42 * Math.min(cw, ch);
  const cy = y0 + 0.5 * ch;
  // The burst is drawn before the rosette, so it lies behind it, and outside the transform, so it
  // neither turns nor scales.
  if (landed >= 0 && landed < BURST) drawBurst(k, cx, cy, r, landed / BURST);

  ctx.save();
  // With the origin in the centre, scaling and turning happen around it, and all that follows is
  // placed relative to it.
  ctx.translate(cx, cy);
  ctx.scale(pop, pop);
  // The tilt starts at 0.12 radians, about 7 degrees counterclockwise, and is gone when the growth
  // reaches 1.
  ctx.rotate(-0.12 * (1 - countGrow(piece, local, duration)));
  const colors = ctx.createLinearGradient(-r, -r, r, r);
  colors.addColorStop(0, accent);
  colors.addColorStop(1, secondColor(piece));
  ctx.beginPath();
  for (let i = 0; i < POINTS; i++) {
    const angle = (i / POINTS) * 2 * Math.PI;
    const out = i % 2 === 0 ? r : 0.93 * r;
    ctx.lineTo(out * Math.cos(angle), out * Math.sin(angle));
  }
  ctx.closePath();
  ctx.fillStyle = colors;
  withShadow(ctx, 'rgba(0, 0, 0, 0.35)', 0.2 * r, 0, () => ctx.fill());
  ctx.beginPath();
  ctx.arc(0, 0, 0.8 * r, 0, 2 * Math.PI);
  ctx.strokeStyle = 'rgba(255, 255, 255, 0.55)';
  ctx.lineWidth = 0.03 * r;
  ctx.stroke();

  // The final number decides the form, not the current value, so the text doesn't switch between
  // long and short while it counts.
  const words = piece.number < 100_000 ? count.words : prefix + digitsOf(k, shortNumber(value)) + suffix;
  const number = { weight: 900, align: 'center', max: 1.4 * r, whole: true } as const;
  write(k, words, 0, -0.06 * r, 0.42 * r, '#ffffff', number);
  const label = { weight: 700, align: 'center', max: 1.2 * r } as const;
  write(k, piece.title, 0, 0.38 * r, 0.19 * r, 'rgba(255, 255, 255, 0.9)', label);
  ctx.restore();
}

function drawBurst({ ctx, piece }: MgKit, cx: number, cy: number, r: number, p: number): void {
  for (let i = 0; i < SPARKS; i++) {
    const angle = (i / SPARKS) * 2 * Math.PI + 0.3;
    // Sparks fly from 1.05 r to 1.65 r and shrink to nothing. Halfway, they are at 1.35 r with
    // half their size.
    const out = r * (1.05 + 0.6 * p);
    const color = i % 2 === 0 ? secondColor(piece) : piece.accent;
    fillDisc(ctx, cx + out * Math.cos(angle), cy + out * Math.sin(angle), 0.05 * r * (1 - p), color);
  }
}
