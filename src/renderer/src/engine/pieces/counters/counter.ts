/**
 * Draws counters: a number that counts up or down, or is drawn by a slot machine. The other files here have the looks.
 */

import { type CounterStyle, uiStyle } from '#shared/pieces/kinds.ts';
import { countDoneAt, pace } from '#shared/pieces/timing.ts';
import type { MgKit, PieceMoment } from '../drawing.ts';
import { BURST, drawBadge } from './badge.ts';
import { drawCard } from './card.ts';
import { drawBar, drawMoney, drawStat, drawTimer } from './cards.ts';
import { type Count, countOf } from './count.ts';
import { drawCountdown, drawRing } from './dials.ts';
import { drawBig, drawNeon } from './plain.ts';
import { drawFlip, drawRoll, drawSlot } from './tiles.ts';

const LOOKS: Record<CounterStyle, (k: MgKit, count: Count) => void> = {
  card: drawCard,
  big: drawBig,
  roll: drawRoll,
  flip: drawFlip,
  ring: drawRing,
  bar: drawBar,
  money: drawMoney,
  stat: drawStat,
  countdown: drawCountdown,
  timer: drawTimer,
  slot: drawSlot,
  badge: drawBadge,
  neon: drawNeon,
};

/** Draws nothing for a look that only a later version knows. */
export function drawCounter(k: MgKit): void {
  const style = uiStyle(k.piece) ?? '';
  if (Object.hasOwn(LOOKS, style)) LOOKS[style as CounterStyle](k, countOf(k));
}

/** The picture changes until the count and its effects have ended. */
export function counterMoment({ piece, local, duration }: PieceMoment): number {
  // The last reel of a slot machine stops a little later.
  const rest = countDoneAt(piece, duration) + 0.3 / pace(piece) + BURST;
  return Math.round(60 * Math.min(local, rest));
}
