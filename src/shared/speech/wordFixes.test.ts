import { expect, test } from 'vitest';
import { createProject } from '../project.ts';
import { readProject } from '../projectFile.ts';
import { correctedWords, fileFixes, type SpeechFixes, withFix } from './wordFixes.ts';

const FILE = { file: 'film', lang: 'en' } as const;
const heard = (talk: string) => talk.split(' ').map((text, index) => ({ text, index, start: index, end: index + 0.5 }));
const fix = (talk: string, fixes: SpeechFixes, index: number, text: string) =>
  withFix(fixes, FILE, heard(talk), index, text);
const read = (talk: string, fixes: SpeechFixes) =>
  correctedWords(heard(talk), fileFixes(fixes, FILE.file, FILE.lang))
    .map(({ text }) => text)
    .join(' ');

const TALK = 'so this is the nile at night and the nial by day';

test('corrections stay with their words, whatever becomes of the file', () => {
  const fixes = fix(TALK, fix(TALK, {}, 4, 'Nile'), 9, 'Nile');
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

  // What is written for that film, also at the same place, takes nothing from the first one.
  const other = fix('we sail down the long nile', fixes, 4, 'wide');
  expect(read('we sail down the long nile', other)).toBe('we sail down the wide nile');
  expect(read(TALK, other)).toBe('so this is the Nile at night and the Nile by day');
});

test('a word that has moved is corrected again, or given back, where it is now', () => {
  const fixes = fix(TALK, {}, 4, 'Nile');
  const now = 'the nile at night';
  expect(read(now, fix(now, fixes, 1, 'river'))).toBe('the river at night');
  expect(fix(now, fixes, 1, '')).toEqual({ speechFixes: {}, fixedWords: {} });
});

test('a project has the texts by the places of their words, whichever version wrote it', () => {
  const fixes = fix(TALK, {}, 4, 'Nile');
  expect(fixes.speechFixes).toEqual({ 'film|en': { 4: 'Nile' } });
  const stored = (speechFixes: object) => readProject({ ...createProject(''), speechFixes }).project;
  expect(read('so this is the nile', stored({ 'film|en': { 2: '', 3: 5, 4: 'Nile' } }))).toBe('so this is the Nile');
  const listed = stored({
    'film|en': [
      { index: 4, heard: 'nile', before: 'the', after: 'at', text: 'Nile' },
      { index: 4, heard: 'long', before: 'the', after: 'nile', text: 'wide' },
    ],
  });
  expect(read(TALK, listed)).toBe('so this is the Nile at night and the nial by day');
  expect(read('down the long nile', listed)).toBe('down the wide nile');
  // Where numbers are this large, there is none beside them.
  const damaged = { index: Number.MAX_SAFE_INTEGER, text: 'Nile' };
  expect(read(TALK, stored({ 'film|en': [damaged, damaged] }))).toBe(TALK);
});

test('one that knows no word beside its own stays at its place', () => {
  const fixes = fix('nial', {}, 0, 'Nile');
  expect(read('nial river', fixes)).toBe('Nile river');
  expect(read('the nial', fixes)).toBe('the nial');
});
