/** What all looks of a counter share: where the count is, and its number and label. */

import { countDoneAt, counterText, counterValue } from '#shared/pieces/timing.ts';
import { type MgKit, measure, type WriteOptions, write } from '../drawing.ts';

export type Count = {
  value: number;
  words: string;
  /** The longest that the words become: a number that counts keeps its size. */
  widest: string;
  /** The middle of the card. */
  cx: number;
  /** Seconds since the count has landed; negative before. */
  landed: number;
  /** The number swells a little as it lands. */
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

/** The share of its number that the counter has reached. */
export function countGrowOf({ piece }: MgKit, { value }: Count): number {
  const share = value / (piece.number || 1);
  return Math.min(1, Math.max(0, share));
}

/** The size at which the number fits at every moment. */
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

/** The title under a number that stands on the video. */
export function writeLabel(k: MgKit, { cx }: Count, y: number, size: number, color: string, shadow?: string): void {
  write(k, k.piece.title, cx, y, size, color, { weight: 700, max: 0.9 * k.cw, align: 'center', shadow });
}
