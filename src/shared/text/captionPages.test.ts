import { expect, test } from 'vitest';
import type { CaptionWord } from './caption.ts';
import { captionPages, heroWords, pageAt, spokenWord } from './captionPages.ts';

const words = (...given: [text: string, start: number, end: number][]): CaptionWord[] =>
  given.map(([text, start, end]) => ({ text, start, end }));

const LINE = words(['واحد', 0, 0.4], ['اتنين؟', 0.4, 0.8], ['three', 1.3, 1.6], ['four', 3.6, 4], ['five', 4, 4.4]);

test('a page ends when it is full, with its sentence, or before a pause, and stays until the next or for half a second', () => {
  const shown = captionPages(LINE, 3, 4.6).map(({ from, to, start, end }) => [from, to, start, +end.toFixed(3)]);
  expect(shown).toEqual([
    [0, 2, 0, 1.3],
    [2, 3, 1.3, 2.1],
    [3, 5, 3.6, 4.6],
  ]);
  expect(captionPages(LINE, 0, 9)).toHaveLength(5);
  expect(captionPages([], 3, 4)).toEqual([]);
  // Its last word is seen to its end, even past the clip's.
  expect(captionPages(LINE, 3, 4.1).at(-1)!.end).toBe(4.4);
});

test('finds the page and the word of a moment', () => {
  const pages = captionPages(LINE, 3, 4.6);
  expect([-0.1, 0, 1, 1.3, 2, 2.2, 3.6, 4.6].map((t) => pageAt(pages, t))).toEqual([-1, 0, 0, 1, 1, -1, 2, -1]);
  expect([-0.1, 0, 0.4, 1.2].map((t) => spokenWord(LINE, pages[0]!, t))).toEqual([-1, 0, 1, 1]);
  expect(spokenWord(LINE, pages[2]!, 1)).toBe(-1);
});

test('the hero of a page is the chosen word, else the last of its longest ones where the look wants one', () => {
  const page = { from: 1, to: 4, start: 0, end: 1 };
  const list = words(['longest!', 0, 1], ['كَلِمـــة', 0, 1], ['four', 0, 1], ['a,,,,,', 0, 1]);
  expect([...heroWords(list, page, true)]).toEqual([2]);
  expect([...heroWords(list, page, false)]).toEqual([]);
  expect([...heroWords(list.with(1, { ...list[1]!, hero: true }), page, true)]).toEqual([1]);
});
