/** What all counters share: the state of the count, and its number and label. */

import { countDoneAt, counterText, counterValue } from '#shared/pieces/timing.ts';
import { type MgKit, measure, type WriteOptions, write } from '../drawing.ts';

export type Count = {
  value: number;
  words: string;
  /** The longest text of the whole count. It decides the font size, which so doesn't change. */
  widest: string;
  /** The middle of the card. */
  cx: number;
  /** Seconds since the count has ended; negative before. */
  landed: number;
  /** The scale of the number, which grows for a moment at the end. */
  pop: number;
};

const POP = 0.35;

export function countOf({ piece, local, duration, x0, cw }: MgKit): Count {
  const landed = local - countDoneAt(piece, duration);
  const ends = [0, Number.POSITIVE_INFINITY].map((t) => counterText(piece, t, duration));
  return {
    value: counterValue(piece, local, duration),
    words: counterText(piece, local, duration),
    widest: ends.reduce((a, b) => (b.length > a.length ? b : a)).replace(/\d/g, '0'),
    cx: x0 + cw / 2,
    landed,
    pop: landed >= 0 && landed < POP ? 1 + 0.08 * Math.sin((Math.PI * landed) / POP) : 1,
  };
}

/** Returns the progress of the count, 0 to 1. */
export function countGrowOf({ piece }: MgKit, { value }: Count): number {
  const share = value / (piece.number || 1);
  return Math.min(1, Math.max(0, share));
}

/** Returns the font size at which the number fits during the whole count. */
export function numberSize(
  { ctx }: MgKit,
  { widest }: Count,
  size: number,
  { max = Number.POSITIVE_INFINITY, weight, family }: WriteOptions,
): number {
  return size * Math.min(1, max / measure(ctx, widest, size, weight, family));
}

export function writeNumber(
  k: MgKit,
  count: Count,
  x: number,
  y: number,
  size: number,
  color: string,
  options: WriteOptions,
): void {
  const fitting = numberSize(k, count, size, options);
  write(k, count.words, x, y, fitting, color, { ...options, max: undefined, steady: true });
}

/** Writes the title under a number that has no card. */
export function writeLabel(k: MgKit, { cx }: Count, y: number, size: number, color: string, shadow?: string): void {
  write(k, k.piece.title, cx, y, size, color, { weight: 700, max: 0.9 * k.cw, align: 'center', shadow });
}
