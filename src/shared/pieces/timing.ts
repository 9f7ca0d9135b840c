/**
 * When a piece does what. `local` and `duration` are in seconds of the clip; "paced" seconds are those, multiplied by
 * the piece's speed.
 */

import type { UiPiece } from '../layers/piece.ts';
import { easeInOut, easeOut } from '../motion/easing.ts';
import { clamp01 } from '../numbers.ts';
import { hashInteger } from '../random.ts';
import { uiItems, uiStyle } from './kinds.ts';
import { clockText, decimalsOf, formatNumber, inDigits } from './numbers.ts';

export function pace({ speed }: Pick<UiPiece, 'speed'>): number {
  return Math.max(0.1, speed || 1);
}

/** How far `p` is from a to b, 0 to 1. */
export function seg(p: number, a: number, b: number): number {
  return clamp01((p - a) / Math.max(1e-6, b - a));
}

/** When a finger presses the piece's button, in seconds from the clip's start. */
export function tapTime(piece: UiPiece, duration: number): number {
  const paced = duration * pace(piece);
  return Math.min(Math.max(0.8, 0.38 * paced), Math.max(0.45, paced - 0.85)) / pace(piece);
}

/** Paced seconds at which counting begins. */
export const COUNT_FROM = 0.27;

function countLength(piece: UiPiece, duration: number): number {
  return Math.max(0.5, Math.min(2.2, 0.5 * duration * pace(piece)));
}

/** The share of its number that a piece has counted up to. */
export function countGrow(piece: UiPiece, local: number, duration: number): number {
  return easeOut((local * pace(piece) - COUNT_FROM) / countLength(piece, duration));
}

/** When the count lands, in seconds from the clip's start. */
export function countDoneAt(piece: UiPiece, duration: number): number {
  return (COUNT_FROM + countLength(piece, duration)) / pace(piece);
}

/** Paced seconds after which a clock begins to run. */
export const CLOCK_FROM = 0.3;

/** Seconds that a countdown or a stopwatch takes to run to its end; other pieces go by their clip's length. */
export function clockLength(piece: UiPiece): number {
  const style = uiStyle(piece);
  const runs = piece.kind === 'counter' && (style === 'countdown' || style === 'timer');
  return runs ? (CLOCK_FROM + piece.number) / pace(piece) : 0;
}

/** The number that a counter counts to: tiles rest on whole digits. */
function targetOf(piece: UiPiece): number {
  const style = uiStyle(piece);
  return style === 'roll' || style === 'flip' ? Math.round(piece.number) : piece.number;
}

export function counterValue(piece: UiPiece, local: number, duration: number): number {
  const run = Math.max(0, local * pace(piece) - CLOCK_FROM);
  const style = uiStyle(piece);
  if (style === 'countdown') return Math.max(0, piece.number - run);
  if (style === 'timer') return Math.min(piece.number, run);
  if (style === 'slot') return piece.number;
  return targetOf(piece) * countGrow(piece, local, duration);
}

export function counterText(piece: UiPiece, local: number, duration: number): string {
  const value = counterValue(piece, local, duration);
  const style = uiStyle(piece);
  if (style === 'countdown') return clockText(Math.ceil(value - 1e-6), false, piece.digits);
  if (style === 'timer') return clockText(value, true, piece.digits);
  if (style === 'slot') return slotDigits(piece, local, duration);
  const decimals = decimalsOf(targetOf(piece));
  if (style === 'ring' || style === 'bar') return formatNumber(value, { suffix: '%', digits: piece.digits }, decimals);
  return formatNumber(value, piece, decimals);
}

/** How often a reel of the slot machine changes its digit, per paced second. */
const REEL_RATE = 20;

/** Paced seconds at which reel `i` of `n` stops: one after the other from the left. */
function reelStop(piece: UiPiece, duration: number, i: number, n: number): number {
  const span = Math.max(0.6, Math.min(2.4, 0.55 * Math.max(0.5, duration * pace(piece))));
  return 0.35 + (span * (i + 1)) / Math.max(1, n);
}

/** What the reels of the slot machine show. */
export function slotReels(piece: UiPiece, local: number, duration: number): string[] {
  const t = local * pace(piece);
  const digits = [...String(Math.round(Math.abs(piece.number)))];
  return digits.map((digit, i) => {
    if (t >= reelStop(piece, duration, i, digits.length)) return digit;
    return String(hashInteger(7 * Math.floor(REEL_RATE * t) + 13 * i) % 10);
  });
}

export function slotDigits(piece: UiPiece, local: number, duration: number): string {
  const { prefix = '', suffix = '', digits } = piece;
  return prefix + inDigits(slotReels(piece, local, duration).join(''), digits) + suffix;
}

/** How far reel `i` of `n` has turned within its digit, 0 to 1; 0 once it has stopped. */
export function slotSpin(piece: UiPiece, local: number, duration: number, i: number, n: number): number {
  const t = local * pace(piece);
  return t >= reelStop(piece, duration, i, n) ? 0 : (REEL_RATE * t) % 1;
}

/** Paced seconds that a lower third takes to leave. */
export const LOWER_OUT = 0.55;

/** `inP` runs from 0 to 1 on the way in, `outP` from 1 to 0 on the way out; `t` is in paced seconds. */
export type LowerPhase = { inP: number; outP: number; t: number };

export function lowerPhase(piece: UiPiece, local: number, duration: number): LowerPhase {
  const t = local * pace(piece);
  const paced = Math.max(0.3, duration * pace(piece));
  return {
    inP: clamp01(t / Math.min(1.1, 0.6 * paced)),
    outP: clamp01((paced - t) / Math.min(LOWER_OUT, 0.3 * paced)),
    t,
  };
}

/** `typing` and `at` say when it is begun and when it arrives, in seconds from the clip's start. */
export type ChatScreenMessage = { text: string; mine: boolean; typing: number; at: number };

export function chatMessages(piece: UiPiece, duration: number): ChatScreenMessage[] {
  const lines = uiItems(piece);
  const from = 0.55;
  const slot = (Math.max(1.05, duration * pace(piece) - 0.7) - from) / Math.max(1, lines.length);
  return lines.map((line, i) => {
    const mine = line.startsWith('>');
    const begin = from + i * slot;
    return {
      text: mine ? line.slice(1).trim() : line,
      mine,
      typing: begin / pace(piece),
      at: (begin + Math.min(0.9, 0.55 * slot)) / pace(piece),
    };
  });
}

/** `at` is in seconds from the clip's start. */
export type PieceNotification = { title: string; text: string; at: number };

export function notifList(piece: UiPiece, duration: number): PieceNotification[] {
  const lines = uiItems(piece);
  const from = 0.25;
  const to = Math.max(0.65, duration * pace(piece) - 1);
  const gap = lines.length > 1 ? Math.min(1.1, (to - from) / (lines.length - 1)) : 0;
  return lines.map((line, i) => {
    const [title = '', ...rest] = line.split('|');
    return { title: title.trim(), text: rest.join('|').trim(), at: (from + i * gap) / pace(piece) };
  });
}

/** `heart` is -1 until it is tapped at `heartAt`, in seconds from the clip's start, and then runs from 0 to 1. */
export type PostCounts = { likes: number; comments: number; shares: number; heart: number; heartAt: number };

export function postCounts(piece: UiPiece, local: number, duration: number): PostCounts {
  const likes = piece.number * countGrow(piece, local, duration);
  const tapped = Math.max(0.9, 0.42 * Math.max(0.5, duration * pace(piece)));
  const since = local * pace(piece) - tapped;
  return {
    likes: Math.round(likes),
    comments: Math.round(0.064 * likes),
    shares: Math.round(0.021 * likes),
    heart: since < 0 ? -1 : clamp01(since / 0.5),
    heartAt: tapped / pace(piece),
  };
}

/** Paced seconds at which the first bar of a chart begins to grow. */
export const CHART_FROM = 0.4;

/** Paced seconds that each of a chart's bars takes to grow, and between the beginnings of two. */
export function barTimes(piece: UiPiece, duration: number, n: number): { each: number; lag: number } {
  const total = Math.max(0.8, Math.min(2.4, 0.55 * duration * pace(piece)));
  if (n <= 1) return { each: total, lag: 0 };
  const each = 0.55 * total;
  return { each, lag: (total - each) / (n - 1) };
}

/** How far bar `i` of `n` has grown; a line or a pie is a single one. */
export function chartGrow(piece: UiPiece, local: number, duration: number, i = 0, n = 1): number {
  const { each, lag } = barTimes(piece, duration, n);
  const from = CHART_FROM + i * lag;
  return easeInOut(seg(local * pace(piece), from, from + each));
}

/** When the highlighter runs over each marked line of an article, in paced seconds, by the line's index. */
export function highlightTimes({ hl = [] }: Pick<UiPiece, 'hl'>): { line: number; from: number; to: number }[] {
  const marked = [...new Set(hl)].sort((a, b) => a - b);
  return marked.map((line, k) => ({ line, from: 0.9 + 0.6 * k, to: 1.4 + 0.6 * k }));
}

/** How far the highlighter has run over each marked line of an article. */
export function highlightRuns(piece: UiPiece, local: number): Map<number, number> {
  const t = local * pace(piece);
  return new Map(highlightTimes(piece).map(({ line, from, to }) => [line, easeInOut(seg(t, from, to))]));
}

/** Where a background is in its loop, 0 to 1. It repeats after `loop` seconds at any pace. */
export function bgPhase({ loop = 6 }: Pick<UiPiece, 'loop'>, local: number): number {
  const phase = (local / Math.max(1, loop)) % 1;
  return phase < 0 ? phase + 1 : phase;
}
