/** Draws a social media post, whose likes, comments and shares count up, and whose heart is tapped. */

import { shortNumber } from '#shared/pieces/numbers.ts';
import { countDoneAt, pace, postCounts } from '#shared/pieces/timing.ts';
import {
  avatar,
  digitsOf,
  fillDisc,
  firstLines,
  type MgKit,
  type PieceMoment,
  px,
  shadowCard,
  sx,
  wrap,
  write,
} from '../drawing.ts';

export const HEART = '#ff3b6b';
const MOST_LINES = 4;

export function drawPost(k: MgKit): void {
  const { ctx, piece, th, x0, y0, cw, ch } = k;
  const { accent, title, text, extra } = piece;
  const u = 0.05 * cw;
  const face = 1.1 * u;
  shadowCard(k, x0, y0, cw, ch, 0.05 * cw, th.card);
  avatar(k, px(k, u + face), y0 + u + face, face, title, accent);

  const column = 1.6 * u + 2 * face;
  const nameY = y0 + u + (extra ? 0.62 : 1) * face;
  const name = write(k, title, px(k, column), nameY, 0.95 * u, th.ink, { weight: 800, max: 0.5 * cw });
  const badge = 0.84 * u;
  if (title)
    k.icon('badge-check', sx(k, column + name + 0.25 * u, badge), nameY - badge / 2, badge, accent, { width: 2.2 });
  write(k, extra, px(k, column), y0 + u + 1.42 * face, 0.72 * u, th.sub, { max: 0.5 * cw });
  const more = 1.1 * u;
  k.icon('ellipsis', sx(k, cw - u - more, more), y0 + u + face - more / 2, more, th.sub, { width: 2.4 });

  const room = cw - 2 * u;
  const usual = wrap(ctx, text, u, room).length;
  const fits = (size: number) => usual < MOST_LINES && wrap(ctx, text, size, room).length === usual;
  const size = [1.3 * u, 1.2 * u, 1.1 * u].find(fits) ?? u;
  const lines = firstLines(wrap(ctx, text, size, room), MOST_LINES);
  const middle = y0 + (2 * face + ch - 1.5 * u) / 2;
  for (const [i, line] of lines.entries()) {
    write(k, line, px(k, u), middle + 1.42 * size * (i - (lines.length - 1) / 2), size, th.ink, { max: room });
  }
  drawCounts(k, u);
}

/** The picture changes until the counts and the heart's effect have ended. */
export function postMoment({ piece, local, duration }: PieceMoment): number {
  const { heartAt } = postCounts(piece, local, duration);
  return Math.round(60 * Math.min(local, Math.max(countDoneAt(piece, duration), heartAt + 0.5 / pace(piece))));
}

function drawCounts(k: MgKit, u: number): void {
  const { ctx, piece, local, duration, th, x0, y0, cw, ch } = k;
  const { likes, comments, shares, heart } = postCounts(piece, local, duration);
  const liked = heart >= 0;
  const size = 1.15 * u;
  const y = y0 + ch - 1.9 * u;
  ctx.fillStyle = th.line;
  ctx.fillRect(x0 + u, y - 1.15 * u, cw - 2 * u, Math.max(1, 0.04 * u));

  const [hx, hs] = [px(k, u + size / 2), size * (liked ? 1 + 0.4 * Math.sin(Math.PI * Math.min(1, 1.6 * heart)) : 1)];
  k.icon('heart', hx - hs / 2, y - hs / 2, hs, liked ? HEART : th.ink, { width: 2.2, fill: liked });
  if (liked && heart < 1) {
    const away = size * (0.7 + 0.9 * heart);
    for (let i = 0; i < 8; i++) {
      const angle = (i * Math.PI) / 4;
      fillDisc(ctx, hx + away * Math.cos(angle), y + away * Math.sin(angle), 0.08 * size * (1 - heart), HEART);
    }
  }
  const counts = [
    { x: u, count: likes + Number(liked) },
    { x: u + 0.28 * cw, count: comments, name: 'message-circle' },
    { x: u + 0.56 * cw, count: shares, name: 'repeat-2' },
  ];
  for (const { x, count, name } of counts) {
    if (name) k.icon(name, sx(k, x, size), y - size / 2, size, th.ink, { width: 2.2 });
    const number = digitsOf(k, shortNumber(count));
    write(k, number, px(k, x + size + 0.42 * u), y, 0.82 * u, th.ink, {
      ...{ weight: 700, steady: true, whole: true, max: 3.6 * u },
    });
  }
  k.icon('bookmark', sx(k, cw - u - size, size), y - size / 2, size, th.ink, { width: 2.2 });
}
