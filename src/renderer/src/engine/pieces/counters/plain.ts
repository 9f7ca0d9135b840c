/** Draws counters without a card, directly on the video. */

import { type Surface, scratchSurface } from '../../drawing/surface.ts';
import { baselineAt, fontOf, type MgKit, mix, steadyRuns } from '../drawing.ts';
import { type Count, numberSize, writeLabel, writeNumber } from './count.ts';

export function drawBig(k: MgKit, count: Count): void {
  const { ctx, piece, th, y0, cw, ch } = k;
  const { cx, pop } = count;
  const y = y0 + 0.42 * ch;
  const shadow = th.shade;
  const accent = piece.theme === 'light' ? piece.accent : mix(piece.accent, '#ffffff', 0.3);
  ctx.save();
  ctx.translate(cx, y);
  ctx.scale(pop, pop);
  writeNumber(k, count, 0, 0, 0.5 * ch, th.bare, { weight: 900, max: 0.92 * cw, align: 'center', shadow });
  ctx.restore();
  writeLabel(k, count, y0 + 0.82 * ch, 0.14 * ch, accent, shadow);
}

/** How long the neon tubes flicker at the start, in seconds. */
const FLICKER = 0.6;

/** The glow around the tubes, in shares of the font size. */
const GLOWS = [
  { blur: 0.6, width: 0.08 },
  { blur: 0.25, width: 0.05 },
];
/** The glow is drawn smaller by this factor, since it is soft. */
const GLOW_SHRINK = 4;

export function drawNeon(k: MgKit, count: Count): void {
  const { ctx, piece, local, W, H, y0, cw, ch } = k;
  const { accent } = piece;
  const size = numberSize(k, count, 0.48 * ch, { weight: 800, max: 0.9 * cw });
  const stroke = (ctx: Surface, width: number, color: string) => {
    ctx.font = fontOf(size, 800);
    ctx.textAlign = 'center';
    ctx.lineJoin = 'round';
    ctx.strokeStyle = color;
    ctx.lineWidth = width * size;
    const y = baselineAt(ctx, count.words, y0 + 0.42 * ch);
    for (const { text, x } of steadyRuns(ctx, count.words, count.cx)) ctx.strokeText(text, x, y);
  };
  const glow = scratchSurface('glow', { width: Math.ceil(W / GLOW_SHRINK), height: Math.ceil(H / GLOW_SHRINK) });
  glow.save();
  glow.textRendering = ctx.textRendering;
  // The letters are outside of the canvas, so that only their shadow is on it.
  glow.translate(-glow.canvas.width, 0);
  glow.scale(1 / GLOW_SHRINK, 1 / GLOW_SHRINK);
  glow.shadowColor = accent;
  glow.shadowOffsetX = glow.canvas.width;
  for (const { blur, width } of GLOWS) {
    glow.shadowBlur = (blur * size) / GLOW_SHRINK;
    stroke(glow, width, accent);
  }
  glow.restore();

  ctx.save();
  if (local < FLICKER && Math.sin(70 * local) <= 0.2) ctx.globalAlpha *= 0.35;
  ctx.drawImage(glow.canvas, 0, 0, glow.canvas.width * GLOW_SHRINK, glow.canvas.height * GLOW_SHRINK);
  stroke(ctx, 0.08, accent);
  stroke(ctx, 0.025, '#ffffff');
  ctx.restore();
  writeLabel(k, count, y0 + 0.82 * ch, 0.13 * ch, '#ffffff', accent);
}
