/** Words that two microphones have heard, as in an interview: each is said once, where it was heard best. */

import { countWhile } from '../binarySearch.ts';
import type { Span } from '../timeline/tracks.ts';
import type { LoudnessLevels } from './silence.ts';
import { plain } from './words.ts';

/** The loudness that so great a share of a recording doesn't exceed is that of its own speaker. */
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

/** How loud a word is, in dB over what its recording's own speaker mostly is. */
export function closeness(levels: LoudnessLevels, { start, end }: Span): number {
  const { data, perSecond } = levels;
  let most = -100;
  for (let i = Math.floor(start * perSecond); i < end * perSecond; i++) most = Math.max(most, data[i] ?? -100);
  return most - ownLevel(levels);
}

/** Seconds by which two recordings of a word begin apart, at most, and of a long one, in which they overlap. */
const APART = 0.25;
const LONG_APART = 0.8;
/** dB. */
const CLOSER = 6;

type Heard = {
  word: { text: string; heard?: string; closeness?: number };
  start: number;
  end: number;
  /** That of its recording: of two that heard a word as well, the first one counts. */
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
