import { expect, test } from 'vitest';
import { DEFAULT_STRETCH, stretchAt, stretchPoints, stretchWord, type TextStretch, wordStretch } from './stretch.ts';

test.each([
  ['نوعية', [1, 3, 4], 'every joined pair, and none after a letter that ends its stroke'],
  ['دار', [], 'no letter joins the next'],
  ['سلام', [1], 'lam and alef are one letter'],
  ['سَلَام', [2], 'also with a vowel mark between them'],
  ['مُحَمَّد', [2, 4, 7], 'vowel marks stay with their letter'],
  ['شيء', [1], 'a lone hamza joins nothing'],
  ['هٰذا', [2], 'the small alef is a mark, not a letter'],
  ['مژه', [1], 'letters of other languages end their stroke too'],
  ['می\u200cخوام', [1, 4], 'a non-joiner parts letters'],
  ['🎉نور', [2], 'an emoji counts as one'],
  ['Hello', [], 'only Arabic letters join'],
  ['م', [], 'one letter has no pair'],
])('%s can be stretched at %j: %s', (word, points) => {
  expect(stretchPoints(word)).toEqual(points);
});

test('a word stretches at the picked point if it is one, else at its last', () => {
  expect(stretchAt('نوعية', 1)).toBe(1);
  expect(stretchAt('نوعية', 2)).toBe(4);
  expect(stretchAt('نوعية')).toBe(4);
  expect(stretchAt('دار', 1)).toBe(-1);
});

test('tatweels go into the last joint, after its vowel marks', () => {
  expect(stretchWord('نوعية', 3)).toBe('نوعيـــة');
  expect(stretchWord('بِهِ', 2)).toBe('بِــهِ');
  expect(stretchWord('نوعية', 0)).toBe('نوعية');
  expect(stretchWord('دار', 3)).toBe('دار');
});

test('words grow one after another, and all of them are done at the end', () => {
  const at = (p: number, index: number, count: number, more: Partial<TextStretch> = {}) =>
    wordStretch({ ...DEFAULT_STRETCH, ease: 'linear', p, ...more }, index, count);
  expect(at(0.5, 0, 1)).toBe(0.5);
  expect(at(0.12, 1, 3)).toBe(0);
  expect(at(0.5, 0, 3)).toBeGreaterThan(at(0.5, 1, 3));
  // Many words share out 90 % of the run.
  expect(at(0.9, 20, 21)).toBeCloseTo(0);
  for (const ease of ['linear', 'easy', 'out', 'bounce'] as const) {
    expect(at(0, 0, 21, { ease })).toBe(0);
    expect(at(1, 20, 21, { ease })).toBeCloseTo(1);
  }
  expect(at(0.8, 0, 1, { ease: 'bounce' })).toBeGreaterThan(1);
  expect(at(0.3, 0, 1, { ease: 'bounce', bounce: 0 })).toBeCloseTo(at(0.3, 0, 1, { ease: 'out' }));
});
