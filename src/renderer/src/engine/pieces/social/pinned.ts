/** Draws a comment that gets pinned, and glows at that moment. */

import { easeOut } from '#shared/motion/easing.ts';
import { shortNumber } from '#shared/pieces/numbers.ts';
import {
  alpha,
  avatar,
  digitsOf,
  type MgKit,
  type PieceMoment,
  px,
  rrect,
  shadowCard,
  sx,
  withOpacity,
  write,
} from '../drawing.ts';
import { drawBoxShadow } from '../shadows.ts';
import { HEART } from './post.ts';

export function drawPinned(k: MgKit): void {
  const { ctx, piece, st, th, rtl, x0, y0, cw, ch } = k;
  const { accent, title, text, extra } = piece;
  const { tap } = st;
  const pinned = tap >= 0;
  const r = 0.16 * ch;
  if (pinned) drawGlow(k, r, Math.sin(Math.PI * Math.min(1, tap)));
  shadowCard(k, x0, y0, cw, ch, r, th.card);
  const pad = 0.12 * ch;
  if (pinned) {
    const shown = easeOut(1.4 * tap);
    withOpacity(ctx, shown, () => {
      rrect(ctx, x0, y0, cw, ch, r);
      ctx.lineWidth = 0.012 * ch;
      ctx.strokeStyle = alpha(accent, 0.8);
      ctx.stroke();
      const y = y0 + pad + 0.07 * ch;
      const label = extra || (rtl ? 'مثبّت' : 'Pinned');
      write(k, label, px(k, pad + 0.2 * ch), y, 0.1 * ch, accent, { weight: 700, max: 0.5 * cw });
      ctx.translate(px(k, pad + 0.07 * ch), y);
      ctx.rotate((1 - shown) * 0.9);
      k.icon('pin', -0.07 * ch, -0.07 * ch, 0.14 * ch, accent, { width: 2.4 });
    });
  }

  const face = 0.2 * ch;
  const top = y0 + pad + 0.22 * ch;
  avatar(k, px(k, pad + face), top + face, face, title, accent);
  const column = pad + 2 * face + 0.1 * ch;
  const room = cw - column - 3 * pad;
  write(k, title, px(k, column), top + 0.45 * face, 0.12 * ch, th.ink, { weight: 800, max: room });
  write(k, text, px(k, column), top + 1.45 * face, 0.12 * ch, th.ink, { max: room });

  const heart = 0.13 * ch;
  const y = top + 0.2 * face;
  const color = pinned ? HEART : th.sub;
  k.icon('heart', sx(k, cw - pad - heart, heart), y, heart, color, { width: 2.2, fill: pinned });
  const middle = px(k, cw - pad - heart / 2);
  write(k, digitsOf(k, likesOf(k)), middle, y + 1.55 * heart, 0.085 * ch, th.sub, {
    ...{ weight: 700, align: 'center', steady: true, whole: true, max: 0.3 * ch },
  });
}

export function pinnedMoment(now: PieceMoment): string {
  return likesOf(now);
}

function likesOf({ piece, st, local, duration }: PieceMoment): string {
  const counted = Math.min(1, Math.max(0, local) / Math.max(0.5, 0.4 * duration));
  return shortNumber(Math.round(piece.number * counted) + Number(st.tap >= 0));
}

/** Draws the glow only around the card, since the card can be transparent. */
function drawGlow({ ctx, piece, x0, y0, cw, ch, W, H }: MgKit, r: number, glow: number): void {
  ctx.save();
  ctx.beginPath();
  ctx.rect(0, 0, W, H);
  ctx.roundRect(x0, y0, cw, ch, r);
  ctx.clip('evenodd');
  withOpacity(ctx, glow, () => drawBoxShadow(ctx, [x0, y0, cw, ch, r], piece.accent, 0.25 * ch, 0));
  ctx.restore();
}
