/** Draws a discount on a tilted badge, with a moving shine. */

import { fillBox, type MgKit, rrect, type WriteOptions, write } from '../drawing.ts';
import { drawCardBox } from './parts.ts';

/** The duration of the shine, in seconds. */
const SHINE = 0.6;

export function drawPrice(k: MgKit): void {
  const { ctx, piece, st, local, W, H, x0, y0, cw, ch } = k;
  const r = 0.24;
  ctx.save();
  // Moves the origin to the middle and back, so that the badge tilts around its centre and not
  // around the canvas's corner.
  ctx.translate(W / 2, H / 2);
  ctx.rotate((-6 * Math.PI) / 180);
  ctx.translate(-W / 2, -H / 2);
  // Gives the badge its shadow and edge. The gradient then covers the black fill.
  drawCardBox(k, { r, fill: '#000000' });
  const colors = ctx.createLinearGradient(x0, y0, x0 + cw, y0 + ch);
  colors.addColorStop(0, piece.accent);
  colors.addColorStop(1, '#3f8cff');
  fillBox(ctx, x0, y0, cw, ch, r * ch, colors);

  // Runs from 0 to 1 in the 0.6 seconds after `tapAt`. Outside of that range no shine is drawn.
  const sweep = (local - st.tapAt) / SHINE;
  if (sweep > 0 && sweep < 1) {
    ctx.save();
    rrect(ctx, x0, y0, cw, ch, r * ch);
    ctx.clip();
    // The band is 0.3 of the card wide and its left side goes from -0.4 to 1.4 card widths, so it
    // enters and leaves completely out of sight. Halfway, at 0.3 seconds, it starts at 0.5.
    const left = x0 + (1.8 * sweep - 0.4) * cw;
    const light = ctx.createLinearGradient(left, 0, left + 0.3 * cw, 0);
    light.addColorStop(0, 'rgba(255, 255, 255, 0)');
    light.addColorStop(0.5, 'rgba(255, 255, 255, 0.55)');
    light.addColorStop(1, 'rgba(255, 255, 255, 0)');
    ctx.fillStyle = light;
    ctx.fillRect(left, y0, 0.3 * cw, ch);
    // Ends the clipping before the words are written, but keeps the tilt of the outer `save`.
    ctx.restore();
  }

  const line = (text: string, y: number, size: number, color: string, options: WriteOptions) =>
    write(k, text, x0 + cw / 2, y0 + y * ch, size * ch, color, { align: 'center', max: 0.88 * cw, ...options });
  line(`${Math.round(piece.number)}%`, 0.4, 0.4, '#ffffff', { weight: 900, whole: true });
  line(piece.title, 0.68, 0.15, '#ffffff', { weight: 700 });
  line(piece.extra, 0.86, 0.1, 'rgba(255, 255, 255, 0.85)', {});
  ctx.restore();
}
