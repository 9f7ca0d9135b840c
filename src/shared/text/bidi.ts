/** Bidirectional text: where words stand in a line that mixes Arabic with English names or numbers. */

import bidiFactory from 'bidi-js';

const bidi = bidiFactory();

/** Letters that stand side by side and are read in one direction. */
export type Run = {
  text: string;
  /** Where it begins in the line. */
  start: number;
  rtl: boolean;
  /** Which word of the line it belongs to; null for white space. */
  word: number | null;
};

/**
 * The runs of a line from left to right, as the platform draws them. A word is more than one run only where its parts
 * are read in different directions: "Pro." has its full stop on the left when it ends an Arabic sentence.
 */
export function visualRuns(line: string, rtl: boolean): Run[] {
  const letters = line.replace(PAIRS, standIn).replace(LONG_NUMBER, (number) => 'n'.repeat(number.length));
  const embedding = bidi.getEmbeddingLevels(letters, rtl ? 'rtl' : 'ltr');
  const words = wordsByPlace(line);
  const runs: Run[] = [];
  let last = { at: -2, level: -1 };
  for (const at of bidi.getReorderedIndices(line, embedding)) {
    const level = embedding.levels[at] ?? 0;
    const isRtl = level % 2 === 1;
    const word = words[at] ?? null;
    const run = runs.at(-1);
    const goesOn = run?.word === word && level === last.level && at === last.at + (isRtl ? -1 : 1);
    if (run && goesOn) {
      run.start = Math.min(run.start, at);
      run.text = isRtl ? line[at] + run.text : run.text + line[at];
    } else runs.push({ text: line[at]!, start: at, rtl: isRtl, word });
    last = { at, level };
  }
  return runs;
}

/** Groups of digits with only a space or a hyphen between them: phone numbers, which are read from the left as one. */
const LONG_NUMBER = /\+?\(?[\d٠-٩]+\)?(?:[ \u00a0-]\(?[\d٠-٩]+\)?)+/g;
const FROM_THE_LEFT = '\u202d';
const AS_BEFORE = '\u202c';

/** A line to draw as a whole. Without this, the platform reverses the groups of a phone number in an Arabic sentence. */
export function withNumbersInOrder(line: string): string {
  return line.replace(LONG_NUMBER, (number) => `${FROM_THE_LEFT}${number}${AS_BEFORE}`);
}

/** A private character, which no text has. */
const TIE = '\ue000';

/** The words between which a line may be wrapped. A phone number is one word, unless `fits` says that it is too long. */
export function wordsToWrap(line: string, fits: (word: string) => boolean): string[] {
  const tied = line.replace(LONG_NUMBER, (number) => number.replaceAll(' ', TIE));
  return tied.split(/[ \t]/).flatMap((word) => {
    if (!word.includes(TIE)) return word;
    const number = word.replaceAll(TIE, ' ');
    return fits(number) ? number : number.split(' ');
  });
}

const PAIRS = /[\ud800-\udbff][\udc00-\udfff]/g;
const NO_LETTERS = '\ufffc\ufffc';

/** The library looks at single UTF-16 units, and takes half an emoji for a Latin letter. */
function standIn(pair: string): string {
  return bidi.getBidiCharTypeName(pair) === 'L' ? pair : NO_LETTERS;
}

/** For each place in the line, which word is there. */
function wordsByPlace(line: string): (number | undefined)[] {
  const places: (number | undefined)[] = [];
  [...line.matchAll(/\S+/g)].forEach(({ 0: word, index }, i) => {
    for (let at = index; at < index + word.length; at++) places[at] = i;
  });
  return places;
}
