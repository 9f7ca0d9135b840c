/*
 * Checks that subtitle files are read and written, from damaged and irregular input to a round
 * trip. `parseSrt` is tried alone first; then the output of `formatSrt` is compared as text and
 * fed back into it.
 */
import { expect, test } from 'vitest';
import { formatSrt, parseSrt } from './srt.ts';

test('a subtitle file is read whatever its line ends, times and looks, and what is broken in it is left out', () => {
  // The row `3` after a blank one cuts off the text above it, though no times follow. The times at
  // 8 s have no fractions: they still begin a block, which is then dropped whole.
  const file = [
    '2',
    '00:00:04.5 --> 00:00:06,25 X1:40',
    '<i>مين</i> <font color="red">iPhone</font>؟',
    '{\\an8}{مهم} 3 < 5',
    ' \t',
    '3',
    'no time here',
    '',
    '00:00:08 --> 00:00:09',
    'no time either',
    '',
    '00:00:09,000 --> 00:00:09,000',
    'ends as it begins',
    '',
    '00:00:10,000 --> 00:00:11,000',
    '<b></b>',
    '',
    '1',
    '100:00:01,05-->100:00:02,5',
    'late',
    '',
    '00:00:01,000 --> 00:00:02,000',
    'first',
  ];
  // Fractions are filled up on the right: `25` is 250 ms and `05` is 50 ms.
  const lines = [
    { start: 1, end: 2, text: 'first' },
    { start: 4.5, end: 6.25, text: 'مين iPhone؟\n{مهم} 3 < 5' },
    { start: 360_001.05, end: 360_002.5, text: 'late' },
  ];
  expect(parseSrt(file.join('\n'))).toEqual(lines);
  expect(parseSrt(`\uFEFF${file.join('\r\n')}`)).toEqual(lines);
  expect(parseSrt(file.join('\r'))).toEqual(lines);
  expect(parseSrt('nothing to read')).toEqual([]);
});

// `7` stays text because neither an empty row comes before it nor times after it. Signs are
// decoded in one pass, after the markup is gone, so an escaped tag survives as text and `&amp;lt;`
// stops at `&lt;`.
test.each([
  ['without empty rows', '1\n00:00:01,000 --> 00:00:02,000\none\n2\n00:00:03,000 --> 00:00:04,000\n7\n', ['one', '7']],
  [
    'with empty rows in its texts',
    '1\n0:0:1,0 --> 0:0:2,0\n\none\n \ntwo\n\n2\n0:0:3,0 --> 0:0:4,0\n7',
    ['one\ntwo', '7'],
  ],
  ['whose returns were written twice', '1\r\r\n0:0:1,0 --> 0:0:2,0\r\r\none\r\r\ntwo\r\r\n', ['one\ntwo']],
  [
    'with signs by their names',
    '0:0:1,0 --> 0:0:2,0\n<i>Q&amp;A</i> &lt;b&gt; &amp;lt; R&D; &rlm;',
    ['Q&A <b> &lt; R&D; \u200f'],
  ],
  ['whose “لا” is one sign', '0:0:1,0 --> 0:0:2,0\nأهﻼ', ['أهلا']],
])('a subtitle file %s', (_, file, texts) => {
  expect(parseSrt(file).map(({ text }) => text)).toEqual(texts);
});

test('lines are written in time order, and read back whole', () => {
  const text = formatSrt([
    { start: 3661.0005, end: 3661.25, text: ' one\n \n\ntwo ' },
    { start: -0.2, end: 1.5, text: 'أول سطر' },
    { start: 5, end: 5, text: 'never seen' },
    { start: 6, end: 7, text: ' ' },
  ]);
  // Numbers are given after filtering and sorting, so dropped lines leave no gap. A start below 0
  // is written as 0, and 3661.0005 s rounds up to the next millisecond.
  expect(text).toBe('1\n00:00:00,000 --> 00:00:01,500\nأول سطر\n\n2\n01:01:01,001 --> 01:01:01,250\none\ntwo\n');
  expect(parseSrt(text).map((line) => line.text)).toEqual(['أول سطر', 'one\ntwo']);
});
