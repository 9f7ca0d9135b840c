import { expect, test } from 'vitest';
import { findRepeats } from './repeats.ts';
import { DEFAULT_FILLERS, fillerType, plain } from './words.ts';

test('spellings that are heard as one are compared as one', () => {
  expect(['أهـلاً،', 'اهلا', 'مَدْرَسَة', 'مدرسه!', 'Ummm…', 'على', '«٢٠»'].map(plain)).toEqual([
    ...['اهلا', 'اهلا', 'مدرسه', 'مدرسه', 'um', 'علي', '٢٠'],
  ]);
});

test.each([
  ['اااه', 'sound'],
  ['آه', 'sound'],
  ['ummm,', 'sound'],
  ['er', 'sound'],
  ['يعني،', 'word'],
  ['Hellllo', null],
  ['كلام', null],
  ['…', null],
])('as a filler, %s is: %s', (text, type) => {
  expect(fillerType(text, DEFAULT_FILLERS)).toBe(type);
});

test('a held hesitation needs no list, and a list says what else fills time', () => {
  expect(fillerType('ممممم', [])).toBe('sound');
  expect(fillerType('بصّ', ['طيب', 'بص'])).toBe('sound');
  expect(fillerType('Like', ['like'])).toBe('word');
});

test.each([
  ['انا انا رحت', [[0, 1]]],
  ['جدا جدا really really و و', []],
  ['a1 b1 a1 b1 c1', [[0, 2]]],
  [
    'we went we went to we went to school',
    [
      [0, 2],
      [2, 5],
    ],
  ],
  ['one two x x2 x3 x4 x5 x6 one two', []],
  ['one two x x2 x3 x4 one two', [[0, 6]]],
])('what was started again in "%s"', (text, repeats) => {
  const said = text.split(' ').map((word, t) => ({ word: plain(word), t }));
  expect(findRepeats(said)).toEqual(repeats);
  expect(findRepeats(said.map(({ word }, i) => ({ word, t: i * 40 })))).toEqual([]);
});
