/** Setting by hand when a word of a caption is spoken. */

import { clamp } from '../numbers.ts';
import type { CaptionWord } from './caption.ts';

/** Seconds that a word lasts at least. */
const SHORTEST = 0.05;
/** Words that are this close follow each other without a pause. */
const TOUCHING = 0.02;

/** The words with another start for one of them, which stays between its neighbours and in the clip. */
export function withWordStart(
  words: readonly CaptionWord[],
  index: number,
  wanted: number,
  [from, to]: readonly [number, number],
): CaptionWord[] {
  const word = words[index];
  if (!word || !Number.isFinite(wanted)) return [...words];
  const previous = words[index - 1];
  const next = words[index + 1];
  const earliest = Math.max(from, previous ? previous.start + SHORTEST : from);
  const latest = Math.min(to, next?.start ?? to) - SHORTEST;
  const start = clamp(wanted, Math.min(earliest, word.start), Math.max(latest, word.start));
  const changed = words.slice();
  changed[index] = { ...word, start, end: Math.max(word.end, start + SHORTEST) };
  if (previous && (word.start - previous.end <= TOUCHING || previous.end > start))
    changed[index - 1] = { ...previous, end: start };
  return changed;
}
