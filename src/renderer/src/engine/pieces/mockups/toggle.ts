/** Draws a switch that is tapped, and turns on. */

import { fillDisc, type MgKit, px, withShadow } from '../drawing.ts';
import { cardWidth, drawBox, drawCardBox, drawPointer, drawWords } from './parts.ts';

export function drawToggle(k: MgKit): void {
  const { ctx, piece, st, th, rtl, y0, ch } = k;
  const pad = 0.24;
  drawCardBox(k, { r: 0.3 });
  drawWords(k, piece.title, pad, 0.5, 0.3, th.ink, { weight: 600, max: cardWidth(k) - 2 * pad - 1.1 });

  // The knob arrives at a `tap` of 0.625. The colour changes when it is past the middle of its
  // way, just after 0.31.
  const on = st.tap < 0 ? 0 : Math.min(1, 1.6 * st.tap);
  const [w, h] = [1.05, 0.56];
  const x = cardWidth(k) - pad - w;
  drawBox(k, { x, y: (1 - h) / 2, w, h, r: h / 2, fill: on > 0.5 ? piece.accent : th.soft });
  const knob = 0.82 * h;
  // The knob's centre moves from `h / 2` after the start of the switch to `h / 2` before its end,
  // so its margin is the same on both sides.
  withShadow(ctx, 'rgba(0, 0, 0, 0.25)', 0.2 * knob * ch, 0, () =>
    fillDisc(ctx, px(k, (x + h / 2 + on * (w - h)) * ch), y0 + ch / 2, (knob / 2) * ch, '#ffffff'),
  );
  // `drawPointer` measures from the left even when reading starts at the right, so the mirrored
  // place of the switch is worked out here.
  drawPointer(k, rtl ? pad + w / 2 : x + w / 2, 0.62);
}
