/** Draws notifications that arrive one after another. Each one moves the older ones down. */

import { easeOut } from '#shared/motion/easing.ts';
import { clamp01 } from '#shared/numbers.ts';
import { notifList, type PieceNotification } from '#shared/pieces/timing.ts';
import {
  fillBox,
  type MgKit,
  type PieceMoment,
  px,
  secondColor,
  shadowCard,
  sx,
  withOpacity,
  write,
} from '../drawing.ts';

const ICONS = ['user-plus', 'heart', 'message-circle', 'share-2', 'bell', 'star'];
/** How long a notification takes to appear, in seconds. */
const ARRIVING = 0.4;
/** The number of notifications that fit. One that is moved further down fades out. */
const PLACES = 4;
const FADING = 0.7;

export function drawNotifs(k: MgKit): void {
  const { ctx, piece, local, duration, x0, y0, cw, ch } = k;
  const h = 0.2 * ch;
  const step = h + 0.035 * ch;
  const arrived = notifList(piece, duration).filter(({ at }) => at <= local);
  const enters = arrived.map(({ at }) => easeOut((local - at) / ARRIVING));
  for (const [i, notification] of arrived.entries()) {
    const enter = enters[i]!;
    const place = enters.slice(i + 1).reduce((sum, entered) => sum + entered, 0);
    const top = y0 + place * step - (1 - enter) * 0.3 * h;
    withOpacity(ctx, enter * clamp01((PLACES - 1 + FADING - place) / FADING), () => {
      const [cx, cy] = [x0 + cw / 2, top + h / 2];
      const scale = 1 - 0.03 * place;
      ctx.translate(cx, cy);
      ctx.scale(scale, scale);
      ctx.translate(-cx, -cy);
      drawCard(k, notification, i, top, h);
    });
  }
}

export function notifsMoment({ piece, local, duration }: PieceMoment): number {
  const last = notifList(piece, duration).at(-1);
  return last ? Math.round(60 * Math.min(local, last.at + ARRIVING)) : 0;
}

function drawCard(k: MgKit, { title, text }: PieceNotification, i: number, top: number, h: number): void {
  const { ctx, piece, th, x0, cw } = k;
  shadowCard(k, x0, top, cw, h, 0.26 * h, th.card);
  const chip = 0.52 * h;
  const left = sx(k, 0.22 * h, chip);
  const y = top + (h - chip) / 2;
  fillBox(ctx, left, y, chip, chip, 0.28 * chip, i % 2 === 0 ? piece.accent : secondColor(piece));
  k.icon(ICONS[i % ICONS.length]!, left + 0.22 * chip, y + 0.22 * chip, 0.56 * chip, '#ffffff', { width: 2.2 });

  const column = 0.38 * h + chip;
  const end = 0.24 * h;
  const time = { align: 'end', max: 0.25 * cw } as const;
  const beside = write(k, piece.extra, px(k, cw - end), top + 0.34 * h, 0.15 * h, th.sub, time);
  const room = cw - column - end;
  const titleY = top + (text ? 0.35 : 0.5) * h;
  write(k, title, px(k, column), titleY, 0.2 * h, th.ink, { weight: 700, max: room - beside - 0.2 * h });
  write(k, text, px(k, column), top + (title ? 0.66 : 0.5) * h, 0.175 * h, th.sub, { max: room });
}
