/*
 * Runs the three mark functions on a part from 2 to 5, mostly in a file of 10 seconds, including
 * points beyond the other mark or the file's end.
 */
import { expect, it } from 'vitest';
import { dragMark, FRAME, markIn, markOut } from './marks.ts';

const marks = { from: 2, to: 5 };

it.each([
  ['begins', markIn(marks, 3, 10), 3, 5],
  ['begins after its end', markIn(marks, 6, 10), 6, 10],
  ['begins at the file’s end', markIn(marks, 12, 10), 10 - FRAME, 10],
  ['ends', markOut(marks, 4, 10), 2, 4],
  ['ends before its beginning', markOut(marks, 1, 10), 0, 1],
  ['is dragged from its beginning past its end', dragMark(marks, 'from', 8, 10), 5 - FRAME, 5],
  ['is dragged from its end past its beginning', dragMark(marks, 'to', 0, 10), 2, 2 + FRAME],
])('gives a part that %s', (_, { from, to }, start, end) => {
  // Compared to nine decimals, since a thirtieth of a second has no exact binary form.
  expect(from).toBeCloseTo(start, 9);
  expect(to).toBeCloseTo(end, 9);
});
