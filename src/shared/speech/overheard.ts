/** Words that two microphones have heard, as in an interview: each is said once, where it was heard best. */

import { countWhile } from '../binarySearch.ts';
import type { Span } from '../timeline/tracks.ts';
import { type LoudnessLevels, loudestLevel } from './silence.ts';
import { plain } from './words.ts';

/** A recording's own speaker is as loud as the level that this share of it doesn't exceed. */
const OWN = 0.95;

const ownLevels = new WeakMap<LoudnessLevels, number>();

function ownLevel(levels: LoudnessLevels): number {
  const known = ownLevels.get(levels);
  if (known !== undefined) return known;
  const sorted = Int8Array.from(levels.data).sort();
  const found = sorted[Math.floor(sorted.length * OWN)] ?? 0;
  ownLevels.set(levels, found);
  return found;
}

/** How much louder a word is than its recording's own speaker usually is, in dB. */
export function closeness(levels: LoudnessLevels, { start, end }: Span): number {
  return loudestLevel(levels, start, end) - ownLevel(levels);
}

/** Seconds by which the beginnings of a word in two recordings differ at most; by more where the two overlap. */
const APART = 0.25;
const LONG_APART = 0.8;
/** dB. */
const CLOSER = 6;

type Heard = {
  word: { text: string; heard?: string; closeness?: number };
  start: number;
  end: number;
  /** The place of its recording among all: of two that heard a word equally well, the first one counts. */
  rank: number;
};

function isBetter(one: Heard, other: Heard): boolean {
  const by = (one.word.closeness ?? 0) - (other.word.closeness ?? 0);
  return Math.abs(by) < CLOSER ? one.rank < other.rank : by > 0;
}

function isSame(a: Heard, b: Heard): boolean {
  const isThen = Math.abs(a.start - b.start) <= APART || (a.start < b.end && b.start < a.end);
  return isThen && plain(a.word.heard ?? a.word.text) === plain(b.word.heard ?? b.word.text);
}

/** The words, which are in time order, without those that another microphone has heard better. */
export function withoutOverheard<Word extends Heard>(words: readonly Word[]): readonly Word[] {
  if (words.every(({ rank }) => rank === words[0]!.rank)) return words;
  return words.filter((own) => {
    const from = countWhile(words, ({ start }) => start < own.start - LONG_APART);
    for (let i = from; i < words.length && words[i]!.start <= own.start + LONG_APART; i++) {
      const other = words[i]!;
      if (other.rank !== own.rank && isSame(other, own) && isBetter(other, own)) return false;
    }
    return true;
  });
}
