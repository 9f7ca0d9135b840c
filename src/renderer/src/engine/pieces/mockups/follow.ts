/** Draws a follow button that is tapped, and then changes its text. */

import { type MgKit, measure } from '../drawing.ts';
import { cardWidth, drawCardBox, drawIcon, drawPointer, drawWords } from './parts.ts';

export function drawFollow(k: MgKit): void {
  const { ctx, piece, st, th, W, H, ch } = k;
  // `tap` is negative until the tap. The text and colour change at 0.35, when the button is almost
  // at its smallest: `press` reaches 0.93 at 0.5 / 1.4 ≈ 0.36 and is back at 1 from about 0.71.
  const done = st.tap > 0.35;
  const press = st.tap < 0 ? 1 : 1 - 0.07 * Math.sin(Math.PI * Math.min(1, 1.4 * st.tap));
  ctx.save();
  ctx.translate(W / 2, H / 2);
  ctx.scale(press, press);
  ctx.translate(-W / 2, -H / 2);
  drawCardBox(k, { r: 0.5, fill: done ? th.soft : piece.accent });

  const label = (done && piece.text) || piece.title;
  const color = done ? th.ink : '#ffffff';
  const [size, gap] = [0.38, 0.14];
  // The 0.6 keeps at least 0.3 free at both ends when the icon and label are centred together.
  const room = cardWidth(k) - size - gap - 0.6;
  const width = Math.min(room, measure(ctx, label, 0.34 * ch, 700) / ch);
  const start = (cardWidth(k) - size - gap - width) / 2;
  drawIcon(k, done ? 'check' : 'plus', start, (1 - size) / 2, size, color, { width: 2.6 });
  drawWords(k, label, start + size + gap, 0.5, 0.34, color, { weight: 700, max: room });
  ctx.restore();
  // Drawn after `restore`, so the pointer does not shrink with the button.
  drawPointer(k, 0.62 * cardWidth(k), 0.6);
}
