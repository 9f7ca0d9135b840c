/** Estimates when each word of a caption is spoken, and times words by key presses. */

import { clamp } from '../numbers.ts';
import type { CaptionWord } from './caption.ts';
import { splitWords, spokenLength } from './letters.ts';
import { placesNow } from './wordPlaces.ts';

/** Seconds that a word lasts at least. */
const SHORTEST = 0.05;
/** How long after the last tap the words go on that were not tapped. */
const AFTER_TAP = 0.25;
/** What the last word takes when no tap ends it. */
const LAST_WORD = 0.6;
/** The shortest stretch into which a new text is put. */
const SHORTEST_TEXT = 0.1;

/** Lays words one after another over a stretch of caption time: longer ones take longer. */
export function spreadWords(texts: readonly string[], from: number, to: number): CaptionWord[] {
  const weights = texts.map((text) => 2 + spokenLength(text));
  const total = weights.reduce((sum, weight) => sum + weight, 0);
  const perWeight = Math.max(0, to - from) / Math.max(1, total);
  let end = from;
  return texts.map((text, i) => {
    const start = end;
    end += weights[i]! * perWeight;
    return { text, start, end };
  });
}

/**
 * An edited text, divided into as many words as before; a word of `before` may itself contain spaces. Null where the
 * number of words has changed.
 */
export function editedWords(text: string, before: readonly string[]): string[] | null {
  const texts = splitWords(text);
  const counts = before.map((word) => splitWords(word).length);
  let from = 0;
  const words = counts.map((count) => {
    from += count;
    return texts.slice(from - count, from).join(' ');
  });
  return from === texts.length ? words : null;
}

/** The words of an edited text. With as many words as before, each keeps its time. Big words stay big. */
export function retime(words: readonly CaptionWord[], text: string, clipStart: number, clipEnd: number): CaptionWord[] {
  const before = words.map((word) => word.text);
  const same = editedWords(text, before);
  if (same) return words.map((word, i) => ({ ...word, text: same[i]! }));

  const texts = splitWords(text);
  const from = Math.max(clipStart, words[0]?.start ?? clipStart);
  const to = Math.min(clipEnd, Math.max(words.at(-1)?.end ?? clipEnd, from + SHORTEST_TEXT));
  // A cut can have left all words outside the clip.
  const hasRoom = words.length > 1 && to - from >= SHORTEST_TEXT;
  const spread = hasRoom ? spreadWords(texts, from, to) : spreadWords(texts, clipStart, clipEnd);
  if (!words.some(({ hero }) => hero)) return spread;
  const heroes = new Set(placesNow(before, texts).filter((_, i) => words[i]!.hero));
  return spread.map((word, i) => (heroes.has(i) ? { ...word, hero: true } : word));
}

/** Times words by key presses: one as each word starts, and one more that ends the last. */
export function wordsFromTaps(words: readonly CaptionWord[], taps: readonly number[], clipEnd: number): CaptionWord[] {
  const tapped = words.slice(0, taps.length).map((word, i) => ({ ...word, start: taps[i]! }));
  const left = words.slice(taps.length).map((word) => word.text);
  const lastTap = taps.at(-1);
  const latest = clipEnd - SHORTEST * left.length;
  const from = lastTap === undefined ? Math.min(0, latest) : clamp(latest, lastTap, lastTap + AFTER_TAP);
  const timed = [...tapped, ...spreadWords(left, from, clipEnd)];
  return timed.map((word, i) => {
    const end = timed[i + 1]?.start ?? taps[words.length] ?? Math.min(clipEnd, word.start + LAST_WORD);
    return { ...word, end: Math.max(end, word.start + SHORTEST) };
  });
}
