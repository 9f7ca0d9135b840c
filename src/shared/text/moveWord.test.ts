import { expect, test } from 'vitest';
import { withWordStart } from './moveWord.ts';

const words = [
  { text: 'a', start: 0, end: 1 },
  { text: 'b', start: 1, end: 2, hero: true },
  { text: 'c', start: 3, end: 4 },
];

test.each([
  ['later, and the word before it lasts until then', 1, 1.5, [0, 1.5, 1.5, 2, 3, 4]],
  ['earlier, not before its neighbour', 1, -7, [0, 0.05, 0.05, 2, 3, 4]],
  ['later, not past its neighbour', 1, 9, [0, 2.95, 2.95, 3, 3, 4]],
  ['after a pause, which stays', 2, 3.5, [0, 1, 1, 2, 3.5, 4]],
  ['into the word before the pause, which ends there', 2, 1.8, [0, 1, 1, 1.8, 1.8, 4]],
  ['not out of the clip', 2, 99, [0, 1, 1, 2, 3.95, 4]],
  ['nowhere without a number', 1, Number.NaN, [0, 1, 1, 2, 3, 4]],
])('a word starts %s', (_, index, wanted, times) => {
  const moved = withWordStart(words, index, wanted, [0, 4]);
  expect(moved.flatMap(({ start, end }) => [start, end])).toEqual(times);
  expect(moved[1]!.hero).toBe(true);
});
