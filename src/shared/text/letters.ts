/** Kinds of letters: what laying out, timing and stretching words ask of them. */

/** The Hebrew, Arabic, Syriac and Thaana scripts and the presentation forms of the first two. */
export const RTL_CHARS = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;

const VOWEL_MARK = /[\u064b-\u065f\u0670]/;
const ARABIC_LETTER = /[\u0621-\u063a\u0641-\u064a\u066e\u066f\u0671-\u06d3]/;
/** Alef, dal, ra, waw and the like, with their variants in all languages that are written in Arabic letters. */
const ENDS_STROKE =
  /[\u0621-\u0625\u0627\u0629\u062f-\u0632\u0648\u0649\u0671-\u0677\u0688-\u0699\u06c0\u06c3-\u06cb\u06cd\u06cf\u06d2\u06d3]/;
/** The hamzas that stand on the line of their own. */
const STANDS_ALONE = /[\u0621\u0674]/;

const UNSPOKEN = /[\u0640\u064b-\u065f.,!?؟،:;"'«»()-]/g;
/** What takes two UTF-16 units, like most emoji. */
const PAIR = /[\ud800-\udbff]/;
const SENTENCE_END = /[.!?؟。…]$/;

const LAM_ALEF_SIGNS = /[\ufef5-\ufefc]/g;

/** Some keyboards and many PDFs write a lam and its alef as one sign, which no letter before it joins. */
export function withoutLamAlefSigns(text: string): string {
  return text.replace(LAM_ALEF_SIGNS, (sign) => sign.normalize('NFKC'));
}

export function isRtl(text: string): boolean {
  return RTL_CHARS.test(text);
}

/** Whether words are laid out from the right. Numbers and signs have no say: every language has them. */
export function readsFromRight(words: readonly { text: string }[]): boolean {
  const spoken = words.filter(({ text }) => /\p{L}/u.test(text));
  return words.some(({ text }) => isRtl(text)) && 2 * spoken.filter(({ text }) => isRtl(text)).length >= spoken.length;
}

export function isVowelMark(letter: string): boolean {
  return VOWEL_MARK.test(letter);
}

export function joinsNext(letter: string): boolean {
  return ARABIC_LETTER.test(letter) && !ENDS_STROKE.test(letter);
}

export function joinsPrevious(letter: string): boolean {
  return ARABIC_LETTER.test(letter) && !STANDS_ALONE.test(letter);
}

/** The words of a text, each with its punctuation. */
export function splitWords(text: string): string[] {
  return text.match(/\S+/g) ?? [];
}

/** Made for the first text: that takes several milliseconds, which would go off the window’s start. */
let segmenter: Intl.Segmenter | undefined;

function graphemes(text: string): Intl.Segments {
  segmenter ??= new Intl.Segmenter();
  return segmenter.segment(text);
}

/** Lam and the alef after it are one stroke of the pen. */
const LAM_ALEF = /ل[\u064b-\u065f\u0670]*$/;
const ALEF = /^[اأإآٱ]/;

/** A text's letters as a reader counts them: an emoji of many signs is one, and so is a lam with its alef. */
export function splitLetters(text: string): string[] {
  const letters: string[] = [];
  for (const { segment } of graphemes(text)) {
    if (ALEF.test(segment) && LAM_ALEF.test(letters.at(-1) ?? '')) letters.push(letters.pop() + segment);
    else letters.push(segment);
  }
  return letters;
}

/** The start of a text, at most `length` UTF-16 units long, without a piece of a letter at its end. */
export function startOfText(text: string, length: number): string {
  return text.slice(0, graphemes(text).containing(length)?.index);
}

/** The same, at most so many bytes long in UTF-8, as names of files have to be. */
export function startInBytes(text: string, bytes: number): string {
  let start = text;
  while (start && new TextEncoder().encode(start).length > bytes) start = startOfText(start, start.length - 1);
  return start;
}

/** A word's length without its vowel marks, tatweels and punctuation. An emoji of many signs is one. */
export function spokenLength(word: string): number {
  const letters = word.replace(UNSPOKEN, '');
  return PAIR.test(letters) ? [...graphemes(letters)].length : letters.length;
}

export function endsSentence(word: string): boolean {
  return SENTENCE_END.test(word);
}
