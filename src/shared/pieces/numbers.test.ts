/*
 * Checks how numbers are written for display and how typed or pasted chart rows are read back. The
 * writing half covers grouped numbers, shortened counts and clocks, each in Western or Arabic
 * digits where the function offers both. The reading half feeds lines to `chartRows` and compares
 * the label and value split out of them. The cases are independent of each other and sit mostly on
 * rounding limits and ambiguous separators.
 */
import { expect, test } from 'vitest';
import { chartRows, clockText, formatNumber, shortNumber } from './numbers.ts';

test('numbers are written with their words, in either kind of digits', () => {
  expect(formatNumber(1_250_000, { prefix: '$' })).toBe('$1,250,000');
  expect(formatNumber(1_250_000, { prefix: '$', digits: 'ar' })).toBe('$١٬٢٥٠٬٠٠٠');
  expect(formatNumber(1_204.5, { prefix: 'No. ', suffix: ' / 2.0', digits: 'ar' }, 1)).toBe('No. ١٬٢٠٤٫٥ / 2.0');
  expect(formatNumber(-23.46, { suffix: '%' }, 1)).toBe('-23.5%');
  // Rounds to zero at no decimals, and the sign goes with it, so no "-0" appears.
  expect(formatNumber(-0.2, {})).toBe('0');
});

// The unit is chosen after rounding: 999,499 gives 999K, while 999,500 would round to 1000K and so
// moves on to 1M. Below ten units one decimal is kept, so 9,960,000 becomes 10 and not 9.96.
test.each([
  [1204.6, '1,205'],
  [99_999, '99,999'],
  [100_000, '100K'],
  [999_499, '999K'],
  [999_500, '1M'],
  [1_150_000, '1.2M'],
  [3_000_000, '3M'],
  [9_960_000, '10M'],
  [12_000_000, '12M'],
  [10_000_000_000, '10B'],
])('a count of %d reads %s', (count, text) => {
  expect(shortNumber(count)).toBe(text);
});

// Rounding to whole hundredths comes before the split into minutes and seconds, so 59.999 carries
// over to 01:00.00 instead of showing sixty seconds.
test('clocks show minutes and seconds', () => {
  expect(clockText(65.42, true)).toBe('01:05.42');
  expect(clockText(1.15, true)).toBe('00:01.15');
  expect(clockText(59.999, true)).toBe('01:00.00');
  expect(clockText(-3)).toBe('00:00');
  expect(clockText(3600)).toBe('60:00');
  expect(clockText(65.42, true, 'ar')).toBe('٠١:٠٥٫٤٢');
});

// A comma is ambiguous: "1,250" is a grouped number with no label, but "2023,120" has four digits
// before its comma, so it splits into label and value.
test.each([
  ['Jan: 24', 'Jan', 24],
  ['مارس: ٣١', 'مارس', 31],
  ['Q1 = 1,200', 'Q1', 1200],
  ['at 12:30: ٣٫٥', 'at 12:30', 3.5],
  ['Loss: -24', 'Loss', -24],
  ['Loss: −24', 'Loss', -24],
  ['35 units', 'units', 35],
  ['Hello', 'Hello', 0],
  ['a: 1.2.3', 'a', 0],
  ['2023\t120', '2023', 120],
  ['2023,120', '2023', 120],
  ['Sales 2024: 60%', 'Sales 2024', 60],
  ['Sales 2024,60', 'Sales 2024', 60],
  ['القاهرة: ٤٥٪', 'القاهرة', 45],
  ['القاهرة ٤٫٥ مليون جنيه', 'القاهرة', 4_500_000],
  ['YouTube 24k', 'YouTube', 24_000],
  ['Views - $1.2M', 'Views', 1_200_000],
  ['Profit -12', 'Profit', -12],
  ['Jan-24', 'Jan', 24],
  ['Cairo, 1,250', 'Cairo', 1250],
  ['1,250', '', 1250],
])('the row "%s" is %s with %d', (items, label, value) => {
  expect(chartRows({ items })).toEqual([{ label, value }]);
});

// The first line is dropped only if it holds a tab and no number and other lines follow; standing
// alone, it stays as a row.
test('the heading of a table that was pasted is no row', () => {
  const rows = [{ label: 'Mon', value: 24 }];
  expect(chartRows({ items: 'Day\tLoaves sold\nMon\t24' })).toEqual(rows);
  expect(chartRows({ items: 'Day\tLoaves sold' })).toHaveLength(1);
});
