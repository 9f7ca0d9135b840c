/** The pages of a caption: which of its words are shown together, from when to when, and which of them are big. */

import type { CaptionWord } from './caption.ts';
import { endsSentence, spokenLength } from './letters.ts';

/** From its first word up to, not including, `to`. */
type Range = { from: number; to: number };

export type CaptionPage = Range & {
  /** Caption time. */
  start: number;
  end: number;
};

/** A longer pause between two words begins a new page. */
const BREAK_GAP = 0.6;
/** Seconds for which a page stays after its last word. */
const HOLD = 0.5;
/** Takes up what is lost in adding seconds. */
const NEAR = 1e-6;

export function captionPages(words: readonly CaptionWord[], maxWords: number, clipEnd: number): CaptionPage[] {
  const pages: CaptionPage[] = [];
  let from = 0;
  words.forEach((word, i) => {
    const next = words[i + 1];
    const isFull = i + 1 - from >= Math.max(1, maxWords);
    if (next && !isFull && next.start - word.end <= BREAK_GAP && !endsSentence(word.text)) return;
    pages.push({ from, to: i + 1, start: words[from]!.start, end: word.end });
    from = i + 1;
  });
  return pages.map((page, i) => {
    const held = Math.max(page.end, Math.min(clipEnd, page.end + HOLD));
    const next = pages[i + 1]?.start ?? Number.POSITIVE_INFINITY;
    return { ...page, end: next - page.end <= BREAK_GAP ? next : Math.min(held, next) };
  });
}

/** The page that is shown at caption time `t`; -1 for none. */
export function pageAt(pages: readonly CaptionPage[], t: number): number {
  return pages.findIndex(({ start, end }) => start - NEAR <= t && t < end - NEAR);
}

/** Whether there is a page right before caption time `t`. */
export function hasPageBefore(pages: readonly CaptionPage[], t: number): boolean {
  return pageAt(pages, t - 2 * NEAR) >= 0;
}

/** The word of the page that was begun last at caption time `t`; -1 before the first. */
export function spokenWord(words: readonly CaptionWord[], { from, to }: Range, t: number): number {
  const begun = words.slice(from, to).findLastIndex(({ start }) => start - NEAR <= t);
  return begun < 0 ? -1 : from + begun;
}

/** The big words of a page: the chosen ones, else, when the look wants one (`auto`), the longest. */
export function heroWords(words: readonly CaptionWord[], { from, to }: Range, auto: boolean): Set<number> {
  const places = Array.from({ length: to - from }, (_, i) => from + i);
  const chosen = places.filter((i) => words[i]!.hero);
  if (chosen.length > 0 || !auto) return new Set(chosen);
  const lengthOf = (i: number) => spokenLength(words[i]!.text);
  return new Set([places.reduce((longest, i) => (lengthOf(i) >= lengthOf(longest) ? i : longest))]);
}
