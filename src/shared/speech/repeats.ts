/** Takes that a speaker started again. The later one is kept. */

import { endsSentence } from '../text/letters.ts';
import { plainWithDoubles } from './words.ts';

/** Said twice in a row for emphasis, as compared. */
const DOUBLES = new Set(
  [
    ...['كده', 'شويه', 'واحد', 'حبه', 'خالص', 'قوي', 'اوي', 'جدا', 'لا', 'ايوه', 'اه', 'يلا', 'بس'],
    ...['very', 'so', 'no', 'bye', 'really', 'yes', 'yeah', 'ok', 'okay'],
  ].map(plainWithDoubles),
);

/** Phrases that are said twice for emphasis, and prayers, which are repeated. */
const SET_PHRASES = new Set(
  [
    'الحمد لله, ان شاء الله, ما شاء الله, باذن الله, السلام عليكم, ربنا يخليك, الف مبروك, شكرا ليك, شكرا ليكم',
    'كل سنة, كل يوم, كل مرة, يا سلام, يا رب, يا جماعة, على مهلك, مش معقول',
    'الله اكبر, سبحان الله, استغفر الله, لا اله الا الله, اشهد ان لا اله الا الله, حي على الصلاة, حي على الفلاح',
    'حسبي الله, ان مع العسر يسرا, اللهم صل على محمد, لبيك اللهم لبيك',
    'thank you, come on, good morning, good evening, i love you, oh my god, every day, every time',
  ].flatMap((phrases) => phrases.split(', ').map((phrase) => phrase.split(' ').map(plainWithDoubles).join(' '))),
);

function isSetPhrase(words: readonly string[]): boolean {
  const [, once = ''] = /^(.+?)(?: \1)*$/.exec(words.join(' ')) ?? [];
  return SET_PHRASES.has(once);
}

/**
 * Words that people stumble over. Other words that are said twice are mostly meant: "خطوة خطوة". Left out are words
 * that can end a sentence and begin the next: "I like it, it works".
 */
const STUMBLED = new Set(
  [
    ...['انا', 'احنا', 'انت', 'انتو', 'هما', 'نحن', 'في', 'من', 'على', 'الى', 'عن', 'مع', 'ان', 'اللي', 'الذي', 'التي'],
    ...['لو', 'لما', 'عشان', 'علشان', 'لان', 'لكن', 'او', 'كان', 'كانت', 'كنت', 'كنا', 'مش', 'يا', 'هل'],
    ...['im', 'ive', 'we', 'were', 'he', 'she', 'they', 'its', 'the', 'an', 'this', 'these', 'those', 'my', 'your'],
    ...[
      'our',
      'their',
      'his',
      'and',
      'but',
      'or',
      'if',
      'when',
      'because',
      'to',
      'of',
      'for',
      'with',
      'at',
      'from',
      'as',
    ],
  ].map(plainWithDoubles),
);

/** What is said again with one of these between is meant: "day after day after day". */
const JOINING = new Set(['and', 'or', 'by', 'to', 'after', 'و', 'ورا', 'بعد']);

const NUMBERS = new Set(
  [
    ...[
      'صفر',
      'زيرو',
      'واحد',
      'واحدة',
      'اتنين',
      'اثنين',
      'تلاتة',
      'ثلاثة',
      'تلات',
      'ثلاث',
      'اربعة',
      'اربع',
      'خمسة',
      'خمس',
    ],
    ...['ستة', 'ست', 'سبعة', 'سبع', 'تمانية', 'ثمانية', 'تمن', 'تماني', 'ثماني', 'تسعة', 'تسع', 'عشرة', 'عشر'],
    ...['حداشر', 'اتناشر', 'تلتاشر', 'اربعتاشر', 'خمستاشر', 'ستاشر', 'سبعتاشر', 'تمنتاشر', 'تسعتاشر'],
    ...['عشرين', 'تلاتين', 'ثلاثين', 'اربعين', 'خمسين', 'ستين', 'سبعين', 'تمانين', 'ثمانين', 'تسعين'],
    ...['مية', 'مائة', 'ميتين', 'تلتمية', 'ربعمية', 'خمسمية', 'ستمية', 'سبعمية', 'تمنمية', 'تسعمية'],
    ...['الف', 'الفين', 'الاف', 'تلاف', 'مليون', 'مليار'],
    ...[
      'zero',
      'oh',
      'one',
      'two',
      'three',
      'four',
      'five',
      'six',
      'seven',
      'eight',
      'nine',
      'ten',
      'eleven',
      'twelve',
    ],
    ...['thirteen', 'fourteen', 'fifteen', 'sixteen', 'seventeen', 'eighteen', 'nineteen'],
    ...['twenty', 'thirty', 'forty', 'fifty', 'sixty', 'seventy', 'eighty', 'ninety'],
    ...['hundred', 'thousand', 'million', 'billion', 'double', 'triple'],
  ].map(plainWithDoubles),
);

/** "And", "for" and "the" are written as one with the Arabic number. */
const JOINED = /^[وفبل]?(ال)?/;

function isNumber({ text, word }: SaidWord): boolean {
  return /\p{N}/u.test(word) || text.split('-').map(plainWithDoubles).some(isNumeral);
}

function isNumeral(word: string): boolean {
  return NUMBERS.has(word) || NUMBERS.has(word.replace(JOINED, ''));
}

/** A word as it was heard and as it is compared, and when it was said, in seconds. */
export type SaidWord = { text: string; word: string; t: number };

/** A word that was broken off. */
function isFragment({ text, word }: SaidWord): boolean {
  return /\p{L}-$/u.test(text) || word === 'ال';
}

const QUESTION = /[?؟]/;
const BROKEN_OFF = /(\.\.|…)$/;

/** A take is started again within so many words, and seconds. */
const WORDS_ON = 24;
const SECONDS_ON = 30;

/** How many words from `again` on repeat those from `from` on. The first take ends before `again`. */
function sameWords(said: readonly SaidWord[], from: number, again: number): number {
  let same = 0;
  while (from + same < again && said[again + same]?.word === said[from + same]!.word) same++;
  return same;
}

/** Whether a take can have been started again: its first `same` words were said again. */
function isRestarted(take: readonly SaidWord[], same: number): boolean {
  if (take.every(isNumber)) return false;
  const [{ word }] = take as [SaidWord];
  const length = same < take.length && isFragment(take.at(-1)!) ? take.length - 1 : take.length;
  if (length === 1) return same === 1 && word.length >= 2 && !DOUBLES.has(word);
  return same >= 2 && take.length <= 2 * same + 2 && take.some((said) => said.word !== word);
}

/** The longest phrase, in words, that is said twice for emphasis, "Thank you, thank you.", or is a step of several. */
const SHORT = 3;

const PHRASE_END = /[,،.!?؟…]$/;

function endsWholeSentence({ text }: SaidWord): boolean {
  return endsSentence(text) && !BROKEN_OFF.test(text);
}

/**
 * Whether a take is made of short phrases, or sentences, that are said to their ends each time: "Breathe in, breathe
 * out, breathe in, breathe out, and relax." The last try of a take that was broken off goes on instead.
 */
function areSteps(said: readonly SaidWord[], from: number, again: number): boolean {
  const length = again - from;
  let last = again;
  while (sameWords(said, last, last + length) === length) last += length;
  const areSentences = endsWholeSentence(said[again - 1]!);
  const isEnd = (one: SaidWord) =>
    areSentences ? endsWholeSentence(one) : PHRASE_END.test(one.text) && !BROKEN_OFF.test(one.text);
  const lastEnd = said[last + length - 1];
  if (!lastEnd || !isEnd(lastEnd)) return false;
  const ending = said.slice(from, again).flatMap((one, i) => (isEnd(one) ? [i + 1] : []));
  return ending.at(-1) === length && ending.every((end, i) => end - (ending[i - 1] ?? 0) <= SHORT);
}

/** Whether a take, whose first `same` words were said again, holds something that was meant: cutting it would lose that. */
function isMeant(said: readonly SaidWord[], from: number, again: number, same: number): boolean {
  const take = said.slice(from, again);
  const last = take.at(-1)!;
  const wordsAgain = take.slice(0, same).map(({ word }) => word);
  if (isSetPhrase(wordsAgain)) return true;
  const saidAgain = new Set(wordsAgain);
  const isLost = (one: SaidWord) => !saidAgain.has(one.word) && !(one === last && isFragment(one));
  if (take.some((one) => isLost(one) || isNumber(one) || QUESTION.test(one.text))) return true;

  // A sentence goes on from what the one before ended with: "This is the lens. The lens is …"
  if (endsWholeSentence(last) && from > 0 && !endsWholeSentence(said[from - 1]!)) return true;
  if (take.length === 1) return !STUMBLED.has(last.word) && !BROKEN_OFF.test(last.text);
  const isMore = JOINING.has(take[0]!.word) && last.word === said[from - 1]?.word;
  if (take.length === 2 && (isMore || JOINING.has(last.word))) return true;
  const isOver = again + same === said.length || endsWholeSentence(said[again + same - 1]!);
  // Somebody else may take it up: "I like it. I like it too."
  if (take.length <= SHORT && (isOver || endsWholeSentence(last))) return true;
  return areSteps(said, from, again);
}

export type Repeat = {
  /** Where the take began and where it was started again: the words between the two can go. */
  from: number;
  again: number;
  /** They may be meant. */
  isDoubtful: boolean;
};

/** The takes that were started again, in order. A doubtful one can have others in it. */
export function findRepeats(said: readonly SaidWord[]): Repeat[] {
  const repeats: Repeat[] = [];
  let offered = 0;
  for (let from = 0; from < said.length - 1; ) {
    const repeat = repeatAt(said, from);
    // Over the end of an offered one, it is the same once more: "breathe {in, breathe} in".
    const isNew = !!repeat && (from >= offered || (!repeat.isDoubtful && repeat.again <= offered));
    if (isNew) repeats.push(repeat);
    if (repeat?.isDoubtful) offered = Math.max(offered, repeat.again);
    from = isNew && !repeat.isDoubtful ? repeat.again : from + 1;
  }
  return repeats;
}

/** The best restart of a take that begins at `from`: one that can't be meant comes first, then the longest repetition. */
function repeatAt(said: readonly SaidWord[], from: number): Repeat | null {
  const { word, t } = said[from]!;
  let best: Repeat | null = null;
  let most = 0;
  for (let again = from + 1; word && again <= from + WORDS_ON && again < said.length; again++) {
    if (said[again]!.t - t > SECONDS_ON) break;
    const same = sameWords(said, from, again);
    if (!same || !isRestarted(said.slice(from, again), same)) continue;
    const isDoubtful = isMeant(said, from, again, same);
    const isBetter = !best || (best.isDoubtful === isDoubtful ? same > most : best.isDoubtful);
    if (!isBetter) continue;
    best = { from, again, isDoubtful };
    most = same;
  }
  return best;
}
