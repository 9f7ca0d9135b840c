/** Numbers that stand on the video without a card. */

import { baselineAt, fontOf, type MgKit, mix, shadowed, steadyRuns } from '../drawing.ts';
import { type Count, numberSize, SHADE, writeLabel, writeNumber } from './count.ts';

export function drawBig(k: MgKit, count: Count): void {
  const { ctx, piece, y0, cw, ch } = k;
  const { cx, pop } = count;
  const y = y0 + 0.42 * ch;
  const light = piece.theme === 'light';
  const shadow = light ? undefined : SHADE;
  const ink = light ? '#111318' : '#ffffff';
  ctx.save();
  ctx.translate(cx, y);
  ctx.scale(pop, pop);
  writeNumber(k, count, 0, 0, 0.5 * ch, ink, { weight: 900, max: 0.92 * cw, align: 'center', shadow });
  ctx.restore();
  writeLabel(k, count, y0 + 0.82 * ch, 0.14 * ch, light ? piece.accent : mix(piece.accent, '#ffffff', 0.3), shadow);
}

/** Seconds for which the tubes flicker before they burn. */
const FLICKER = 0.6;

export function drawNeon(k: MgKit, count: Count): void {
  const { ctx, piece, local, y0, cw, ch } = k;
  const { accent } = piece;
  const size = numberSize(k, count, 0.48 * ch, { weight: 800, max: 0.9 * cw });
  const glows = [
    { blur: 0.6, width: 0.08, color: accent },
    { blur: 0.25, width: 0.05, color: accent },
    { blur: 0, width: 0.025, color: '#ffffff' },
  ];
  ctx.save();
  if (local < FLICKER && Math.sin(70 * local) <= 0.2) ctx.globalAlpha *= 0.35;
  ctx.font = fontOf(size, 800);
  ctx.textAlign = 'center';
  ctx.lineJoin = 'round';
  const y = baselineAt(ctx, count.words, y0 + 0.42 * ch);
  const runs = steadyRuns(ctx, count.words, count.cx);
  for (const { blur, width, color } of glows) {
    ctx.strokeStyle = color;
    ctx.lineWidth = width * size;
    shadowed(ctx, accent, blur * size, 0, () => {
      for (const { text, x } of runs) ctx.strokeText(text, x, y);
    });
  }
  ctx.restore();
  writeLabel(k, count, y0 + 0.82 * ch, 0.13 * ch, '#ffffff', accent);
}
