/** Takes that a speaker started again. The later one is kept. */

import { endsSentence } from '../text/letters.ts';
import { plain } from './words.ts';

/** Said twice in a row for emphasis, as compared. */
const DOUBLES = new Set(
  [
    ...['كده', 'شويه', 'واحد', 'حبه', 'خالص', 'قوي', 'اوي', 'جدا', 'لا', 'ايوه', 'اه', 'يلا', 'بس'],
    ...['very', 'so', 'no', 'bye', 'really', 'yes', 'yeah', 'ok', 'okay'],
  ].map(plain),
);

/** A take is started again within so many words, and seconds. */
const WORDS_ON = 24;
const SECONDS_ON = 30;

/** A word as it is compared, and when it was said, in seconds. */
type Said = { word: string; t: number };

/** How many words are said again at `again` as they were from `from` on, before which the first take ends. */
function sameWords(said: readonly Said[], from: number, again: number): number {
  let same = 0;
  while (from + same < again && said[again + same]?.word === said[from + same]!.word) same++;
  return same;
}

function isAgain(said: readonly Said[], from: number, again: number, same: number): boolean {
  const gone = again - from;
  if (same >= 2) return gone <= 2 * same + 2;
  const { word } = said[from]!;
  return gone === 1 && word.length >= 2 && !DOUBLES.has(word);
}

/** Where a take began, and where it was started again: of that, the words between the two can go. */
export function findRepeats(said: readonly Said[]): [from: number, again: number][] {
  const repeats: [number, number][] = [];
  for (let from = 0; from < said.length - 1; ) {
    const { word, t } = said[from]!;
    let most = 0;
    let next = from + 1;
    for (let again = from + 1; word && again <= from + WORDS_ON && again < said.length; again++) {
      if (said[again]!.t - t > SECONDS_ON) break;
      const same = sameWords(said, from, again);
      if (same <= most || !isAgain(said, from, again, same)) continue;
      most = same;
      next = again;
    }
    if (most) repeats.push([from, next]);
    from = next;
  }
  return repeats;
}

/** Whether that may be meant: little of what would go comes back, or a sentence ends between a word and the same word. */
export function isDoubtful(said: readonly (Said & { text: string })[], from: number, again: number): boolean {
  if (2 * sameWords(said, from, again) < again - from) return true;
  const last = said[again - 1]!;
  return last.word === said[again]!.word && endsSentence(last.text);
}
