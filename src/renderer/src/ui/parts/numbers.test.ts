import { expect, it } from 'vitest';
import { readNumber } from './numbers.ts';

it.each([
  ['1,5', 1.5],
  ['٢٫٥', 2.5],
  ['0,125', 0.125],
  ['10,000', 10000],
  ['-1,250,000.5', -1250000.5],
  ['١٠،٠٠٠', 10000],
  ['۱۲%', 12],
  ['−3 px', -3],
  ['2e2', 200],
  ['', null],
  ['كتير', null],
  ['1.2.3', null],
])('reads %j as %s', (text, value) => {
  expect(readNumber(text)).toBe(value);
});
