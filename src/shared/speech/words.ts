/** Spoken words: how they are compared, and which of them only fill time. */

const MARKS = /[\u0640\u064b-\u065f\u0670]/g;
const FOLDED: Record<string, string> = { أ: 'ا', إ: 'ا', آ: 'ا', ٱ: 'ا', ى: 'ي', ة: 'ه', ؤ: 'و', ئ: 'ي' };
const FOLDS = /[أإآٱىةؤئ]/g;
const NEITHER_LETTER_NOR_DIGIT = /[^\p{L}\p{N}]/gu;

/** An hour of talk has thousands of words, most of them many times. */
const compared = new Map<string, string>();

/** A word as it is compared: spellings that are heard as one are equal, and "ummm" is "um". */
export function plain(text: string): string {
  const known = compared.get(text);
  if (known !== undefined) return known;
  const word = text
    .toLowerCase()
    .replace(MARKS, '')
    .replace(FOLDS, (letter) => FOLDED[letter]!)
    .replace(NEITHER_LETTER_NOR_DIGIT, '')
    .replace(/(.)\1+/gu, '$1');
  compared.set(text, word);
  return word;
}

/** Whether a letter is held, as hesitations are written: "اااه". */
export function held(text: string): boolean {
  return /(\p{L})\1\1/u.test(text.replace(MARKS, ''));
}

/** "sound" is a hesitation, "word" a real word that also fills time. */
type FillerType = 'sound' | 'word';

export const DEFAULT_FILLERS = ['ااه', 'امم', 'ممم', 'يعني', 'um', 'uh', 'er', 'hmm'];

/** The longest hesitations, in letters as compared: held, and as they are listed. */
const HELD_SOUND = 3;
const LISTED_SOUND = 2;

const tables = new WeakMap<readonly string[], Map<string, FillerType>>();

/** A list's fillers as compared; of several that are equal, the first one counts. */
function tableOf(fillers: readonly string[]): Map<string, FillerType> {
  const known = tables.get(fillers);
  if (known) return known;
  const table = new Map<string, FillerType>();
  for (const filler of fillers) {
    const word = plain(filler);
    if (!table.has(word)) table.set(word, word.length <= LISTED_SOUND || held(filler) ? 'sound' : 'word');
  }
  tables.set(fillers, table);
  return table;
}

export function fillerType(text: string, fillers: readonly string[]): FillerType | null {
  const word = plain(text);
  if (!word) return null;
  if (word.length <= HELD_SOUND && held(text)) return 'sound';
  return tableOf(fillers).get(word) ?? null;
}
