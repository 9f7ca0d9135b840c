/**
 * What was heard in a line made from speech. A word that was heard wrong can be corrected in any line that says it: the
 * correction is kept once for the project (`wordFixes.ts`), and all lines follow it.
 */

import type { SpeechLang } from '../media.ts';
import type { Clip } from '../project.ts';
import { splitWords } from '../text/letters.ts';
import { placesNow, wordStylesAfter } from '../text/wordPlaces.ts';
import { editedWords } from '../text/wordTimes.ts';
import { type CorrectedWord, correctWord, type TimelineWord, wordInLine } from './captionLines.ts';

export type HeardLine = {
  /** The media item, and the language in which it was listened to: under these its corrections are kept. */
  file: string;
  lang: SpeechLang;
  /** The language that is spoken there; with "auto", the one that was recognised. */
  language: string;
  /** Full stops and commas are left out. */
  bare: boolean;
  /** One for each word of the line; empty once somebody has typed other words. */
  words: readonly CorrectedWord[];
};

/** What was heard in a line of these words; undefined where that isn't known, or they are of two files. */
export function heardLineOf(words: readonly TimelineWord[], language: string, bare: boolean): HeardLine | undefined {
  const { file, lang } = words[0] ?? {};
  if (!file || !lang) return undefined;
  const said = words.flatMap(({ index, heard, fixed, ...word }) => {
    if (index === undefined || heard === undefined || word.file !== file) return [];
    return { index, heard, ...(fixed !== undefined && { fixed }) };
  });
  return said.length === words.length ? { file, lang, language, bare, words: said } : undefined;
}

/** What was heard in lines that are joined. */
export function joinHeardLines(parts: readonly (HeardLine | undefined)[]): HeardLine | undefined {
  const [first] = parts;
  if (!first || parts.some((part) => part?.file !== first.file || part.lang !== first.lang)) return undefined;
  const isWritten = parts.some((part) => !part?.words.length);
  return { ...first, words: isWritten ? [] : parts.flatMap((part) => part?.words ?? []) };
}

/** The heard words of a line as it shows them. */
export function heardTexts({ words, bare }: HeardLine): string[] {
  return words.map((word) => wordInLine(word, bare));
}

/**
 * The heard words of a line after a text was typed into it. With as many words as before, in the same places, those
 * that are written another way become corrections. With others, the heard words are given up.
 */
export function heardAfterTyping({ text, heard }: Clip, typed: string): HeardLine | undefined {
  if (!text || !heard?.words.length) return heard;
  const [before, now] = [text.content, typed].map((content) => editedWords(content, heardTexts(heard)));
  const hasMoved = before && now && placesNow(before, now).some((place, i) => place !== null && place !== i);
  if (!before || !now || hasMoved) return { ...heard, words: [] };
  const words = heard.words.map((word, i) => (now[i] === before[i] ? word : correctWord(word, now[i]!, heard.bare)));
  return { ...heard, words };
}

/** A text with some of its words written another way. Its rows stay. */
function replaceWords(content: string, before: readonly string[], now: readonly string[]): string {
  const places = before.flatMap((text, i) => splitWords(text).map((_, part) => ({ i, part })));
  let at = 0;
  return content.replace(/(\s*)\S+/g, (word, space: string) => {
    const { i, part } = places[at++]!;
    if (now[i] === before[i]) return word;
    return part ? '' : space + now[i];
  });
}

/** A line with the corrections of its file's words, by their index in the file. */
export function withCorrections(line: Clip, corrections: ReadonlyMap<number, CorrectedWord>): Clip {
  const { heard, text, caption } = line;
  if (!heard || !text) return line;
  const words = heard.words.map((word) => {
    const now = corrections.get(word.index);
    return now?.heard === word.heard && now.fixed !== word.fixed ? now : word;
  });
  if (words.every((word, i) => word === heard.words[i])) return line;
  const after = { ...heard, words };
  const [before, now] = [heardTexts(heard), heardTexts(after)];
  if (!editedWords(text.content, before)) return line;
  const content = replaceWords(text.content, before, now);
  const said = caption?.words.map((word, i) => (now[i] === before[i] ? word : { ...word, text: now[i] ?? word.text }));
  return {
    ...line,
    heard: after,
    text: { ...text, content, ...wordStylesAfter(text, content) },
    ...(caption && said && { caption: { ...caption, words: said } }),
  };
}
