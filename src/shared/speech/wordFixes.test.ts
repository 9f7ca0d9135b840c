import { expect, test } from 'vitest';
import { correctedWords, WORD_FIXES_SHAPE, withFix } from './wordFixes.ts';

const heard = (talk: string) => talk.split(' ').map((text, index) => ({ text, index, start: index, end: index + 0.5 }));
const read = (talk: string, fixes: Parameters<typeof correctedWords>[1]) =>
  correctedWords(heard(talk), fixes)
    .map(({ text }) => text)
    .join(' ');

const TALK = 'so this is the nile at night and the nial by day';

test('corrections stay with their words, whatever becomes of the file', () => {
  let fixes = withFix(heard(TALK), [], 4, 'Nile');
  fixes = withFix(heard(TALK), fixes, 9, 'Nile');
  for (const [talk, seen] of [
    [TALK, 'so this is the Nile at night and the Nile by day'],
    // Its beginning was cut off, a word was put in, and other marks were heard.
    ['the nile, at night and the nial by day', 'the Nile at night and the Nile by day'],
    ['well so this is the nile at night', 'well so this is the Nile at night'],
    // Another card's film lies there for a moment. It has one of the words, elsewhere in life.
    ['we sail down the long nile until it ends', 'we sail down the long nile until it ends'],
    [TALK, 'so this is the Nile at night and the Nile by day'],
  ] as const)
    expect(read(talk, fixes)).toBe(seen);

  // What is written for that film takes nothing from the first one.
  const other = withFix(heard('we sail down the long nile'), fixes, 4, 'wide');
  expect(read('we sail down the long nile', other)).toBe('we sail down the wide nile');
  expect(read(TALK, other)).toBe('so this is the Nile at night and the Nile by day');
});

test('a word that has moved is corrected again, or given back, where it is now', () => {
  const fixes = withFix(heard(TALK), [], 4, 'Nile');
  const now = 'the nile at night';
  expect(read(now, withFix(heard(now), fixes, 1, 'river'))).toBe('the river at night');
  expect(withFix(heard(now), fixes, 1, '')).toEqual([]);
});

test('those of earlier versions hold at their places', () => {
  const fixes = WORD_FIXES_SHAPE({ 1: 'that', 3: 5 }, new Map());
  expect(fixes).toEqual([{ index: 1, text: 'that' }]);
  expect(read('so this is', fixes)).toBe('so that is');
});

test('one that knows no word beside its own stays at its place', () => {
  const fixes = [{ index: 1, heard: 'nial', text: 'Nile' }];
  expect(read('the nial', fixes)).toBe('the Nile');
  expect(read('by the nial', fixes)).toBe('by the nial');
});
