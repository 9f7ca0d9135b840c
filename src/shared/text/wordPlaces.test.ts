import { expect, test } from 'vitest';
import { DEFAULT_STRETCH } from './stretch.ts';
import { DEFAULT_TEXT, type TextStyle } from './style.ts';
import { partOfText, wordStylesAfter } from './wordPlaces.ts';

/** A text whose "three" is marked, stretched at its own place, and on a handwritten row. */
const TEXT: TextStyle = {
  ...DEFAULT_TEXT,
  content: 'one  two\nthree four\nfive',
  marks: { words: [2], kind: 'marker', color: '#ffd400' },
  stretch: { ...DEFAULT_STRETCH, picks: { 3: 1 } },
  accent: { line: 1, font: '', color: '#ffd400' },
};
const placesIn = ({ marks, stretch, accent }: Partial<TextStyle>) => [
  marks?.words,
  Object.keys(stretch?.picks ?? {}).map(Number),
  accent?.line,
];

test.each([
  ['words before it', 'We all one  two\nthree four\nfive', [[4], [5], 1]],
  ['a row before it', 'zero\none  two\nthree four\nfive', [[3], [4], 2]],
  ['more at the end', 'one  two\nthree four\nfive six\nseven', [[2], [3], 1]],
  ['another spelling', 'one  two\n3 four\nfive', [[2], [3], 1]],
  ['the word gone', 'one  two\nfour\nfive', [[], [], 1]],
])('what is chosen for a word stays with it: %s', (_, content, places) => {
  expect(placesIn(wordStylesAfter(TEXT, content))).toEqual(places);
});

test('a part of a text has its rows, and what was chosen for its words', () => {
  const parts = [partOfText(TEXT, 0, 2), partOfText(TEXT, 1, 3), partOfText(TEXT, 2, 5)];
  expect(parts.map(({ content }) => content)).toEqual(['one  two', 'two\nthree', 'three four\nfive']);
  expect(parts.map(placesIn)).toEqual([
    [[], [], 1],
    [[1], [1], 1],
    [[0], [0], 0],
  ]);
});
