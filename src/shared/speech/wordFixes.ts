/**
 * Corrections of heard words. Each keeps the word that it was written for, and those beside it: so it finds its word
 * again after the file was saved anew. A correction whose word isn't heard stays, without effect.
 */

import { countWhile } from '../binarySearch.ts';
import type { SpeechLang } from '../media.ts';
import type { Project } from '../project.ts';
import { all, isRecord, type Losses, list, map, mapValues, number, record, text } from '../shape.ts';
import type { WordSpan } from './captionLines.ts';
import type { HeardLine } from './heardLine.ts';
import { speechKey } from './transcript.ts';
import { plain } from './words.ts';

/** A word that was corrected, and those before and after it, as they were heard. */
export type FixedWord = { heard: string; before?: string; after?: string };

/** What a project keeps of its corrections. */
export type SpeechFixes = Pick<Project, 'speechFixes' | 'fixedWords'>;

/** Those of some media files. */
export function fixesOfFiles(
  { speechFixes = {}, fixedWords = {} }: SpeechFixes,
  files: ReadonlySet<string>,
): SpeechFixes {
  const own = <T>(maps: Record<string, T>) =>
    mapValues(maps, (fixes, key) => (files.has(key.split('|')[0]!) ? fixes : undefined));
  return { speechFixes: own(speechFixes), fixedWords: own(fixedWords) };
}

type WordFix = Partial<FixedWord> & {
  /** The file and the language under which it is kept. */
  key: string;
  /** The word's place among those of the file, as it was then. */
  index: number;
  /** What is really said. */
  text: string;
};

export const FIXED_WORD_SHAPE = record<FixedWord>({ heard: text }, all(text, 'before', 'after'));

const LISTED_SHAPE = record<Omit<WordFix, 'key'>>({ index: number, text }, all(text, 'heard', 'before', 'after'));

/** A project file with its corrections as they are kept now: some earlier versions wrote a list for each file. */
export function withListedFixes(file: unknown, lost: Losses): unknown {
  if (!isRecord(file) || !isRecord(file.speechFixes)) return file;
  if (!Object.values(file.speechFixes).some(Array.isArray)) return file;
  const lists = Object.entries(map(list(LISTED_SHAPE))(file.speechFixes, lost) ?? {});
  const fixes = lists.flatMap(([key, listed]) => listed.map((fix) => ({ ...fix, key })));
  return { ...file, ...fixes.reduce<SpeechFixes>(withAdded, { speechFixes: {} }) };
}

function fixesUnder(key: string, { speechFixes, fixedWords }: SpeechFixes): WordFix[] {
  return Object.entries(speechFixes?.[key] ?? {}).flatMap(([index, text]) =>
    text ? { ...fixedWords?.[key]?.[index], key, index: Number(index), text } : [],
  );
}

/** Puts a correction in its place, or removes the one there if it has no text. */
function put(
  { speechFixes, fixedWords }: SpeechFixes,
  { key, index, text, heard, before, after }: WordFix,
): SpeechFixes {
  const putIn = <T>({ [key]: own, ...others }: Record<string, Record<string, T>> = {}, entry: T | undefined) => {
    const { [index]: _, ...left } = own ?? {};
    const now = entry ? { ...left, [index]: entry } : left;
    return Object.keys(now).length ? { ...others, [key]: now } : others;
  };
  const word = text && heard !== undefined ? { heard, before, after } : undefined;
  return { speechFixes: putIn(speechFixes, text || undefined), fixedWords: putIn(fixedWords, word) };
}

/** No word has a place so close behind another one: there waits a correction whose own place is taken. */
const BESIDE = 0.01;

function withAdded(fixes: SpeechFixes, fix: WordFix): SpeechFixes {
  const others = fixesUnder(fix.key, fixes);
  const taken = others.find(({ index }) => index === fix.index);
  if (!taken) return put(fixes, fix);
  const here = others.flatMap(({ index }) => (Math.floor(index) === Math.floor(fix.index) ? index : []));
  return put(put(fixes, { ...taken, index: Math.max(...here) + BESIDE }), fix);
}

type Words = readonly Pick<WordSpan, 'text' | 'index'>[];

/** Whether it is the same word of the same talk: some words are heard in every talk. */
function isFixFor({ index, heard, before, after }: WordFix, words: Words, place: number): boolean {
  const isAt = (word: string, at: number) => plain(word) === plain(words[at]?.text ?? '');
  if (heard !== undefined && !isAt(heard, place)) return false;
  // A line knows only its own words.
  const beside = [
    { word: before, at: place - 1 },
    { word: after, at: place + 1 },
  ].flatMap(({ word, at }) => (word !== undefined && words[at] ? isAt(word, at) : []));
  return beside.length ? beside.includes(true) : words[place]?.index === index;
}

function placeOf(words: Words, index: number): number | null {
  const place = countWhile(words, (word) => word.index < index);
  return words[place]?.index === index ? place : null;
}

/** The corrections that hold, by the place of their word in the list. */
function fixesByPlace(words: Words, fixes: readonly WordFix[]): Map<number, WordFix> {
  const found = new Map<number, WordFix>();
  const moved: WordFix[] = [];
  for (const fix of fixes) {
    const place = placeOf(words, fix.index);
    if (place !== null && isFixFor(fix, words, place)) found.set(place, fix);
    else moved.push(fix);
  }
  for (const fix of moved) {
    let nearest: number | null = null;
    const away = (place: number) => Math.abs(words[place]!.index - fix.index);
    for (const place of words.keys()) {
      if (nearest !== null && away(place) >= away(nearest)) continue;
      if (!found.has(place) && isFixFor(fix, words, place)) nearest = place;
    }
    if (nearest !== null) found.set(nearest, fix);
  }
  return found;
}

/** The words of a file with their corrections. Those that were corrected also have how they were heard. */
export function correctedWords(words: readonly WordSpan[], fixes: readonly WordFix[] = []): readonly WordSpan[] {
  if (!fixes.length) return words;
  const found = fixesByPlace(words, fixes);
  return words.map((word, place) => {
    const fix = found.get(place);
    return fix ? { ...word, text: fix.text, heard: word.text } : word;
  });
}

/**
 * The corrections, with `fixed` for the word of that index which was heard in a file; an empty text removes its
 * correction.
 */
export function withFix(
  fixes: SpeechFixes,
  { file, lang }: Pick<HeardLine, 'file' | 'lang'>,
  words: Words,
  index: number,
  fixed: string,
): SpeechFixes {
  const place = placeOf(words, index);
  if (place === null) return fixes;
  const old = fixesByPlace(words, fileFixes(fixes, file, lang)).get(place);
  const others = old ? put(fixes, { ...old, text: '' }) : fixes;
  if (!fixed) return others;
  const [before, heard, after] = [-1, 0, 1].map((step) => words[place + step]?.text);
  return withAdded(others, { key: speechKey(file, lang), index, heard, before, after, text: fixed });
}

/** Whether two settings can stand for the same language: "auto" may be any. */
export function canBeSameLanguage(a: SpeechLang, b: SpeechLang): boolean {
  return a === b || a === 'auto' || b === 'auto';
}

export const SPEECH_LANGS: readonly SpeechLang[] = ['ar', 'en', 'auto'];

/** The other keys under which corrections of the same words may be kept. */
function otherSpeechKeys(file: string, lang: SpeechLang): string[] {
  return SPEECH_LANGS.filter((other) => other !== lang && canBeSameLanguage(other, lang)).map((other) =>
    speechKey(file, other),
  );
}

/** The corrections that can hold for a file in a language. Those made in another one have to know their word. */
export function fileFixes(fixes: SpeechFixes, file: string, lang: SpeechLang): readonly WordFix[] {
  const others = otherSpeechKeys(file, lang).flatMap((key) => fixesUnder(key, fixes));
  return [...others.filter(({ heard }) => heard !== undefined), ...fixesUnder(speechKey(file, lang), fixes)];
}
