import { expect, test } from 'vitest';
import type { CaptionWord } from './caption.ts';
import { retime, spreadWords, wordsFromTaps } from './wordTimes.ts';

const times = (words: CaptionWord[]) => words.map(({ start, end }) => [start, end].map((t) => +t.toFixed(3)));

test('longer words take longer; marks and punctuation take nothing', () => {
  expect(times(spreadWords(['أ', 'مُحمَّد،', 'I'], 2, 14))).toEqual([
    [2, 5],
    [5, 11],
    [11, 14],
  ]);
  expect(spreadWords([], 0, 4)).toEqual([]);
});

const SAID: CaptionWord[] = [
  { text: 'hello', start: 1, end: 1.5 },
  { text: 'world', start: 1.5, end: 3, hero: true },
];

test('another spelling keeps the times; other words share the stretch of the old ones, or else the clip', () => {
  expect(retime(SAID, ' Hello  world! ', 0, 4)).toEqual([
    { ...SAID[0], text: 'Hello' },
    { ...SAID[1], text: 'world!' },
  ]);
  const heroes = (text: string) => retime(SAID, text, 0, 4).flatMap((word) => (word.hero ? word.text : []));
  expect(['oh hello world', 'hello world again', 'hello'].map(heroes)).toEqual([['world'], ['world'], []]);
  const [from, to] = [1, 3];
  const stretchOf = (words: CaptionWord[]) => [words[0]!.start, +words.at(-1)!.end.toFixed(6)];
  expect(stretchOf(retime(SAID, 'a b c', 0, 4))).toEqual([from, to]);
  expect(stretchOf(retime(SAID, 'a b c', 1.5, 2))).toEqual([1.5, 2]);
  expect(stretchOf(retime(SAID.slice(1), 'a b c', 0, 4))).toEqual([0, 4]);
  // What a cut has left of a caption whose words all come later.
  expect(stretchOf(retime(SAID, 'a b c', 0, 0.9))).toEqual([0, 0.9]);
});

test('taps begin the words one by one; the words that are left follow the last tap', () => {
  const five = spreadWords(['a', 'b', 'c', 'd', 'e'], 0, 4);
  expect(times(wordsFromTaps(five, [1, 2], 4)).slice(0, 3)).toEqual([
    [1, 2],
    [2, 2.25],
    [2.25, 2.833],
  ]);
  expect(times(wordsFromTaps(SAID, [1, 2, 3.5], 4))).toEqual([
    [1, 2],
    [2, 3.5],
  ]);
  expect(times(wordsFromTaps(SAID, [1, 2], 4))[1]).toEqual([2, 2.6]);
  expect(wordsFromTaps(SAID, [1, 2], 4)[1]!.hero).toBe(true);

  const ten = spreadWords([...'abcdefghij'], 0, 4);
  const starts = wordsFromTaps(ten, [1, 3.9], 4).map((word) => word.start);
  expect(starts).toEqual(starts.toSorted((a, b) => a - b));
});
