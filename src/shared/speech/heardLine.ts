/**
 * What was heard in a line made from speech. A word that was heard wrong is corrected once, for the whole project: all lines
 * that say it follow, and so it can be put right in any of them.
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
  /** The language that is spoken there, also where that was to be found out. */
  language: string;
  /** Full stops and commas are left out. */
  bare: boolean;
  /** One for each word of the line; none once a hand has written others. */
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

function textsOf({ words, bare }: HeardLine): string[] {
  return words.map((word) => wordInLine(word, bare));
}

/**
 * What was heard in a line in which a text is typed. With as many words as before, each in its place, those that are
 * written another way are corrections.
 */
export function heardAfterTyping({ text, heard }: Clip, typed: string): HeardLine | undefined {
  if (!text || !heard?.words.length) return heard;
  const [before, now] = [text.content, typed].map((content) => editedWords(content, textsOf(heard)));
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

/** A line as it reads once words of its file were corrected. */
export function withCorrections(line: Clip, corrections: ReadonlyMap<number, CorrectedWord>): Clip {
  const { heard, text, caption } = line;
  if (!heard || !text) return line;
  const words = heard.words.map((word) => {
    const now = corrections.get(word.index);
    return now?.heard === word.heard && now.fixed !== word.fixed ? now : word;
  });
  if (words.every((word, i) => word === heard.words[i])) return line;
  const after = { ...heard, words };
  const [before, now] = [textsOf(heard), textsOf(after)];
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
