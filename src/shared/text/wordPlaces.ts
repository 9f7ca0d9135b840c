/**
 * Marks, stretch points and the accent are stored by the index of their word or row. Here they move along when the text
 * changes.
 */

import { normalizedWord } from './extras.ts';
import { splitWords } from './letters.ts';
import type { TextStyle } from './style.ts';

/** The new index of each word or row; null where it is gone. */
type Places = (number | null)[];

/**
 * Compares two texts. Words that both begin or end with keep their places; in between, a new word takes the place of
 * one that is gone.
 */
export function placesNow(before: readonly string[], after: readonly string[]): Places {
  const [old, now] = [before.map(normalizedWord), after.map(normalizedWord)];
  let start = 0;
  let [oldEnd, end] = [old.length, now.length];
  while (start < Math.min(oldEnd, end) && old[start] === now[start]) start++;
  while (start < Math.min(oldEnd, end) && old[oldEnd - 1] === now[end - 1]) {
    oldEnd--;
    end--;
  }
  const changed = new Set(old.slice(start, oldEnd));
  const come = now.slice(0, end);
  let next = start;
  return old.map((word, i) => {
    if (i < start) return i;
    if (i >= oldEnd) return i - oldEnd + end;
    const same = come.indexOf(word, next);
    const place = same < 0 ? next : same;
    if (same < 0 && (next === end || changed.has(come[next]!))) return null;
    next = place + 1;
    return place;
  });
}

type Split = (text: string) => string[];

const splitRows: Split = (text) => text.split(/\r?\n/);
/** Stretching counts what lies between two spaces as a word too. */
const splitAtSpaces: Split = (text) => text.split(/\r?\n|[ \t]/);

type WordStyles = Pick<TextStyle, 'marks' | 'stretch' | 'accent'>;

function moveWordStyles({ marks, stretch, accent }: TextStyle, placesOf: (split: Split) => Places): WordStyles {
  const chosen: WordStyles = {};
  if (marks) {
    const places = placesOf(splitWords);
    chosen.marks = { ...marks, words: marks.words.flatMap((word) => places[word] ?? []) };
  }
  if (stretch?.picks) {
    const places = placesOf(splitAtSpaces);
    const picks = Object.entries(stretch.picks).map(([word, at]) => [places[Number(word)] ?? -1, at] as const);
    chosen.stretch = { ...stretch, picks: Object.fromEntries(picks.filter(([word]) => word >= 0)) };
  }
  if (accent) chosen.accent = { ...accent, line: placesOf(splitRows)[accent.line] ?? accent.line };
  return chosen;
}

/** The marks, stretch points and accent of a text, moved to the same words and rows of its new `content`. */
export function wordStylesAfter(style: TextStyle, content: string): WordStyles {
  return moveWordStyles(style, (split) => placesNow(split(style.content), split(content)));
}

/** A text with only its words from one place up to another; their rows stay. */
export function partOfText(style: TextStyle, from: number, to: number): TextStyle {
  const words = [...style.content.matchAll(/\S+/g)];
  const start = words[from]?.index ?? style.content.length;
  const content = style.content.slice(start, words[to]?.index).trimEnd();
  const chosen = moveWordStyles(style, (split) => {
    // The added letter stands for the first word that stays: the piece that it is in isn't gone.
    const gone = split(`${style.content.slice(0, start)}x`).length - 1;
    const { length } = split(content);
    return split(style.content).map((_, i) => (i >= gone && i - gone < length ? i - gone : null));
  });
  return { ...style, content, ...chosen };
}

/** Two texts as one in the look of the first, with the marks and stretch points of both. */
export function joinedText(first: TextStyle, second: TextStyle, between: ' ' | '\n'): TextStyle {
  const before = first.content + between;
  const { marks, stretch } = moveWordStyles(second, (split) => {
    const by = split(`${before}x`).length - 1;
    return split(second.content).map((_, i) => i + by);
  });
  const joined = { ...first, content: before + second.content };
  if (marks) joined.marks = { ...marks, ...first.marks, words: [...(first.marks?.words ?? []), ...marks.words] };
  if (stretch) joined.stretch = { ...stretch, ...first.stretch, picks: { ...first.stretch?.picks, ...stretch.picks } };
  return joined;
}
