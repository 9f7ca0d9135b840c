/**
 * Corrections of heard words. Each keeps the word that it was written for, and those beside it: so it finds its word
 * again after the file was saved anew. A correction whose word isn't heard stays, without effect.
 */

import { countWhile } from '../binarySearch.ts';
import type { SpeechLang } from '../media.ts';
import { all, isRecord, list, mapValues, number, record, type Shape, text } from '../shape.ts';
import type { WordSpan } from './captionLines.ts';
import { speechKey } from './transcript.ts';
import { plain } from './words.ts';

export type WordFix = {
  /** The word's place among those of the file, as it was then. */
  index: number;
  /** Itself and the words before and after it, as they were heard, where that is known. */
  heard?: string;
  before?: string;
  after?: string;
  /** What is really said. */
  text: string;
};

const FIXES = list(record<WordFix>({ index: number, text }, all(text, 'heard', 'before', 'after')));

/** The corrections of a file. Earlier versions kept texts by the words' places. */
export const WORD_FIXES_SHAPE: Shape<WordFix[]> = (value, lost) => {
  if (!isRecord(value)) return FIXES(value, lost);
  return FIXES(
    Object.entries(value).map(([index, fixed]) => ({ index: Number(index), text: fixed })),
    lost,
  );
};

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

/** The corrections, with `fixed` for the heard word of that index; an empty text removes its correction. */
export function withFix(words: Words, fixes: readonly WordFix[], index: number, fixed: string): readonly WordFix[] {
  const place = placeOf(words, index);
  if (place === null) return fixes;
  const old = fixesByPlace(words, fixes).get(place);
  const others = old ? fixes.filter((fix) => fix !== old) : fixes;
  if (!fixed) return others;
  const [before, heard, after] = [-1, 0, 1].map((step) => words[place + step]?.text);
  return [...others, { index, heard, before, after, text: fixed }];
}

/** Whether two settings can stand for the same language: "auto" may be any. */
export function canBeSameLanguage(a: SpeechLang, b: SpeechLang): boolean {
  return a === b || a === 'auto' || b === 'auto';
}

type Fixes = Readonly<Record<string, readonly WordFix[]>>;

export const SPEECH_LANGS: readonly SpeechLang[] = ['ar', 'en', 'auto'];

/** The other keys under which corrections of the same words may be kept. */
function otherSpeechKeys(file: string, lang: SpeechLang): string[] {
  return SPEECH_LANGS.filter((other) => other !== lang && canBeSameLanguage(other, lang)).map((other) =>
    speechKey(file, other),
  );
}

/** The corrections that can hold for a file in a language. Those made in another one have to know their word. */
export function fileFixes(fixes: Fixes = {}, file: string, lang: SpeechLang): readonly WordFix[] {
  const others = otherSpeechKeys(file, lang).flatMap(
    (key) => fixes[key]?.filter(({ heard }) => heard !== undefined) ?? [],
  );
  return [...others, ...(fixes[speechKey(file, lang)] ?? [])];
}

/** All corrections of a project, with `now` in place of those that `fileFixes` returns. New ones go under that language. */
export function withFileFixes(
  fixes: Fixes = {},
  file: string,
  lang: SpeechLang,
  now: readonly WordFix[],
): Record<string, WordFix[]> {
  const before = fileFixes(fixes, file, lang);
  const gone = before.filter((fix) => !now.includes(fix));
  const come = now.filter((fix) => !before.includes(fix));
  const own = speechKey(file, lang);
  const all: Fixes = { ...fixes, [own]: [...(fixes[own] ?? []), ...come] };
  return mapValues(all, (list) => {
    const left = list.filter((fix) => !gone.includes(fix));
    return left.length ? left : undefined;
  });
}
