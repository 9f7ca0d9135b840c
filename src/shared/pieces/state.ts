/** How a piece looks at a moment: how far it has come in, and what it has tapped, typed and counted by then. */

import type { UiPiece } from '../layers/piece.ts';
import { easeOut, easeOutBack } from '../motion/easing.ts';
import { clamp01 } from '../numbers.ts';
import { isRtl } from '../text/letters.ts';
import { uiSpec } from './kinds.ts';
import { counterValue, pace, seg, tapTime } from './timing.ts';

/** How long a piece takes to come and to go, in paced seconds. */
export const UI_IN = 0.45;
export const UI_OUT = 0.35;

/** Paced seconds. */
const TAP = 0.4;
const TYPING_DOTS = 0.7;
/** Closer times count as equal: a clip's start and the frames' times are rounded apart. */
const SAME_TIME = 1e-6;

/** Shares are 0 to 1. */
export type UiState = {
  /** The share of the piece that is in. */
  shown: number;
  /** Card heights below its place. */
  dy: number;
  scale: number;
  alpha: number;
  /** Seconds from the clip's start. */
  tapAt: number;
  /** -1 before the tap, then its share. */
  tap: number;
  /** Characters of the title. */
  typed: number;
  value: number;
  /** The message alone, the dots of someone who types, the reply. */
  chat: 0 | 1 | 2;
  /** When the reply is begun, and when it arrives, in seconds from the clip's start. */
  typingAt: number;
  replyAt: number;
  /** The share to which bars have grown. */
  bars: number;
  rtl: boolean;
};

/** `local` is in seconds from the clip's start. */
export function uiState(piece: UiPiece, local: number, duration: number): UiState {
  const { kind, title, text, items = '' } = piece;
  const { enter, my } = uiSpec(kind);
  const speed = pace(piece);
  const t = local * speed;
  const length = Math.max(0.2, duration * speed);

  const inP = clamp01(t / UI_IN);
  const outP = clamp01((length - t) / UI_OUT);
  const shown = Math.min(easeOut(inP), easeOut(outP));
  const tapAt = tapTime(piece, duration);
  const tap = t < tapAt * speed ? -1 : clamp01((t - tapAt * speed) / TAP);
  const letters = [...title].length;
  const bars = easeOut((t - 0.6 * UI_IN) / Math.max(0.5, Math.min(1.6, 0.5 * length)));
  const reply = UI_IN + Math.max(0.6, 0.25 * length);

  const still: UiState = {
    ...{ shown, dy: 0, scale: 1, alpha: 1, tapAt, tap, typed: letters, chat: 0, typingAt: 0, replyAt: 0, bars },
    value: numberNow(piece, { tap, bars }, local, duration),
    rtl: isRtl(title + text + items),
  };
  if (enter !== 'rise') {
    const inside = local >= -SAME_TIME && local <= duration + SAME_TIME;
    return { ...still, shown: enter === 'own' ? shown : Number(inside), alpha: Number(inside) };
  }

  const leaving = outP < 1 && t > length / 2;
  const place = leaving ? easeOut(outP) : easeOutBack(inP);
  // Farther away, the layer would cut it off.
  const room = (my - 1) / 2;
  const drop = kind === 'notify' ? -room : Math.min(0.35, room);
  const pops = kind === 'like' || kind === 'price';
  const typing = seg(t, UI_IN, UI_IN + Math.max(0.3, Math.min(1.8, 0.07 * letters)));
  return {
    ...still,
    dy: (1 - place) * (leaving ? 0.6 * drop : drop),
    scale: pops ? 0.6 + 0.4 * place : 0.94 + 0.06 * shown,
    alpha: clamp01(Math.min(2.2 * inP, 2.2 * outP)),
    typed: kind === 'search' ? Math.round(typing * letters) : letters,
    chat: t < reply ? 0 : t < reply + TYPING_DOTS ? 1 : 2,
    typingAt: reply / speed,
    replyAt: (reply + TYPING_DOTS) / speed,
  };
}

function numberNow(
  piece: UiPiece,
  { tap, bars }: Pick<UiState, 'tap' | 'bars'>,
  local: number,
  duration: number,
): number {
  const { kind, number } = piece;
  if (kind === 'counter') return counterValue(piece, local, duration);
  if (kind === 'progress' || kind === 'rating') return number * bars;
  return kind === 'like' && tap >= 0 ? number + 1 : number;
}
