/** False starts: attempts at a sentence that a speaker began again. The last one is kept. */

import { endsSentence } from '../text/letters.ts';
import { plainWithDoubles } from './words.ts';

/** The words of a text, as compared. */
function wordSet(...texts: string[]): Set<string> {
  return new Set(texts.flatMap((text) => text.split(' ')).map(plainWithDoubles));
}

/** Said twice in a row for emphasis. */
const DOUBLES = wordSet(
  'كده شويه واحد حبه خالص قوي اوي جدا لا ايوه اه يلا بس',
  'very so no bye really yes yeah ok okay',
);

/** Phrases that are said twice for emphasis, and prayers, which are repeated. */
const SET_PHRASES = new Set(
  [
    'الحمد لله, ان شاء الله, ما شاء الله, باذن الله, السلام عليكم, ربنا يخليك, الف مبروك, شكرا ليك, شكرا ليكم',
    'كل سنة, كل يوم, كل مرة, كمان مرة, يا سلام, يا رب, يا جماعة, على مهلك, خد بالك, مش معقول, مش كده',
    'الله اكبر, سبحان الله, استغفر الله, لا اله الا الله, اشهد ان لا اله الا الله, حي على الصلاة, حي على الفلاح',
    'حسبي الله, ان مع العسر يسرا, اللهم صل على محمد, لبيك اللهم لبيك',
    'thank you, come on, good morning, good evening, i love you, oh my god, lets go, it works, every day, every time',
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
const STUMBLED = wordSet(
  'انا احنا انت انتو هما نحن في من على الى عن مع ان اللي الذي التي',
  'لو لما عشان علشان لان لكن او كان كانت كنت كنا مش يا هل',
  'im ive we were he she they its the an this these those my your our their his',
  'and but or if when because to of for with at from as',
);

/** Something has to follow these: an attempt that ends in one was broken off. */
const UNFINISHED = new Set([
  ...STUMBLED,
  ...wordSet(
    'هو هي كل اي بين قبل عند لازم ممكن عايز عاوز فيه ما زي سوف قد لقد لم لن',
    'a i is are was am be been have has had do does did dont didnt can could will would should must not no every like',
    'about into by than who what how why where which that there good new first next best same',
  ),
]);

/** A sentence, or its verb, begins with one of these or after it. */
const SENTENCE_STARTS = wordSet(
  'انا احنا انت انتو هو هي هما نحن فيه كده بعدين وبعدين ثم ان عشان علشان لان لكن لو لما عندما كما بس طيب دلوقتي',
  'i im ive ill we weve he hes she shes they theyre you youre youve there theres it its lets',
  'and but or so then because if when that well now do dont did can could will would',
);

/** What stands beside nouns in a sentence, but not in a list of steps. */
const WITH_NOUNS = wordSet(
  'كل اول تاني اهم دي ده دول هذا هذه مفيش عندي ليكم لكم النهارده اليوم دايما ازاي كيف فين ليه ايه',
  'a an the this these those my your our their his her every all any some most no',
  'good new first next best same everybody everyone nobody people guys today always never really',
);

/** Where one moves, and what one does in turns. */
const STEPS = wordSet(
  'يمين شمال يسار فوق تحت قدام ورا امام خلف جوه بره اطلع انزل افتح اقفل شد سيب سخن بارد',
  'left right up down in out on off forward back forth open close push pull fast slow hot cold',
);

const AFTER_STEPS = /^(and|then|until|till|ثم|حتي|لحد|لغايه|و\p{L}{2,})$/u;

/** "هنتكلم", "بيحصل", "نعرف", "تعالوا", "محدش". */
const ARABIC_VERB = /^و?(ه\p{L}|[بس][تي]|[بس]?ن)\p{L}{3}|^و?م\p{L}{2,}ش$|\p{L}{2}وا$/u;
/** "الصوت", "فتحت", "بعدها". */
const ARABIC_FORM = /^[وفبل]?(ال|لل)\p{L}{2}|\p{L}{3}(ت|نا|ها)$/u;

/** With one of these beside it, a step is taken once more: "right, then right, then left", "press it, press it again". */
const ONCE_MORE = wordSet('then again كمان وكمان تاني وبعدين بعدين ثم');

/** Before a noun these say what happens without it: "Money. No money, no food." */
const NO = wordSet('no never without لا ولا بلا بدون مفيش مافيش');

/** What is said again with one of these between is meant: "day after day after day". */
const JOINING = wordSet('and or by to after و ورا بعد');

const NUMBERS = wordSet(
  'صفر زيرو واحد واحدة اتنين اثنين تلاتة ثلاثة تلات ثلاث اربعة اربع خمسة خمس',
  'ستة ست سبعة سبع تمانية ثمانية تمن تماني ثماني تسعة تسع عشرة عشر',
  'حداشر اتناشر تلتاشر اربعتاشر خمستاشر ستاشر سبعتاشر تمنتاشر تسعتاشر',
  'عشرين تلاتين ثلاثين اربعين خمسين ستين سبعين تمانين ثمانين تسعين',
  'مية مائة ميتين تلتمية ربعمية خمسمية ستمية سبعمية تمنمية تسعمية الف الفين الاف تلاف مليون مليار',
  'zero oh one two three four five six seven eight nine ten eleven twelve',
  'thirteen fourteen fifteen sixteen seventeen eighteen nineteen',
  'twenty thirty forty fifty sixty seventy eighty ninety hundred thousand million billion double triple',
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
export type SaidWord = { text: string; word: string; start: number; end: number };

/** A word that was broken off. */
function isFragment({ text, word }: SaidWord): boolean {
  return /\p{L}-$/u.test(text) || word === 'ال';
}

const QUESTION = /[?؟]/;
const BROKEN_OFF = /(\.\.|…)$/;

/** An attempt is started again within so many words, and seconds. */
const WORDS_ON = 24;
const SECONDS_ON = 30;

/** How many words from `again` on repeat those from `from` on. The first attempt ends before `again`. */
function sameWords(said: readonly SaidWord[], from: number, again: number): number {
  let same = 0;
  while (from + same < again && said[again + same]?.word === said[from + same]!.word) same++;
  return same;
}

/** Whether an attempt can have been started again: its first `same` words were said again. */
function isRestarted(attempt: readonly SaidWord[], same: number): boolean {
  if (attempt.every(isNumber)) return false;
  const [{ word }] = attempt as [SaidWord];
  const length = same < attempt.length && isFragment(attempt.at(-1)!) ? attempt.length - 1 : attempt.length;
  if (length === 1) return same === 1 && word.length >= 2 && !DOUBLES.has(word);
  return same >= 2 && attempt.length <= 2 * same + 2 && attempt.some((said) => said.word !== word);
}

/** The longest phrase, in words, that is said twice for emphasis, "Thank you, thank you.", or is a step of several. */
const SHORT = 3;

/** Seconds of silence that end a sentence. */
const PAUSE = 0.3;

const PHRASE_END = /[,،.!?؟…]$/;

function endsWholeSentence({ text }: SaidWord): boolean {
  return endsSentence(text) && !BROKEN_OFF.test(text);
}

/**
 * Whether an attempt is made of short phrases, or sentences, that are said to their ends each time: "Breathe in, breathe
 * out, breathe in, breathe out, and relax." What was broken off goes on the last time instead.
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

/** Whether two words in a row belong to different phrases. */
function isApart(before: SaidWord, next: SaidWord): boolean {
  return PHRASE_END.test(before.text) || next.start - before.end >= PAUSE;
}

/** Whether an attempt was broken off at its last word. */
function isBrokenOff(last: SaidWord): boolean {
  return isFragment(last) || BROKEN_OFF.test(last.text) || UNFINISHED.has(last.word) || ARABIC_VERB.test(last.word);
}

/** Whether something shows that a word belongs to a sentence: "left right", "يمين شمال" have no such word. */
function isInSentence({ word }: SaidWord): boolean {
  if (JOINING.has(word)) return false;
  const isListed = UNFINISHED.has(word) || SENTENCE_STARTS.has(word) || WITH_NOUNS.has(word);
  return isListed || ARABIC_VERB.test(word) || ARABIC_FORM.test(word);
}

/** Whether an attempt has two halves that are built alike: "open the door, close the door". */
function hasPair(attempt: readonly SaidWord[]): boolean {
  const half = attempt.length / 2;
  const alike = attempt.filter(({ word }, i) => word === attempt[i + half]?.word).length;
  return alike > 0 && alike < half;
}

/** Whether nothing goes on where an attempt was said again to its end: "left right left right and stop". */
function isDoneAgain(said: readonly SaidWord[], from: number, again: number): boolean {
  const end = 2 * again - from;
  const [last, next] = [said[end - 1], said[end]];
  if (!last || !next || next.word === said[from]!.word || AFTER_STEPS.test(next.word)) return true;
  return isApart(last, next) && !UNFINISHED.has(next.word);
}

/** Whether an attempt is a round of steps, which are often written down without commas. */
function isRound(said: readonly SaidWord[], from: number, again: number): boolean {
  const attempt = said.slice(from, again);
  if (hasPair(attempt) || attempt.every(({ word }) => STEPS.has(word) || JOINING.has(word))) return true;
  return isDoneAgain(said, from, again) && !attempt.some(isInSentence);
}

/** Whether the next sentence can begin with what ended the one before: "We live in New York, New York is big." */
function isTakenUp(said: readonly SaidWord[], from: number, again: number): boolean {
  const [before, first] = [said[from - 1], said[from]!];
  if (!before || isApart(before, first)) return false;
  if (SENTENCE_STARTS.has(before.word) || (UNFINISHED.has(first.word) && !WITH_NOUNS.has(first.word))) return false;
  return said.slice(from, again).every(({ word }) => !SENTENCE_STARTS.has(word) && !ARABIC_VERB.test(word));
}

/** Whether the words beside an attempt show that it is said again on purpose, or it would take a "no" away. */
function isSaidOnceMore(said: readonly SaidWord[], from: number, again: number, same: number): boolean {
  const attempt = said.slice(from, again);
  const [first, before, last] = [attempt[0]!, attempt.at(-2), attempt.at(-1)!];
  if (same === attempt.length) {
    if (ONCE_MORE.has(said[again + same]?.word ?? '')) return true;
    // "ولا ده ولا ده": neither this one nor that one.
    if (NO.has(first.word) && isDoneAgain(said, from, again)) return true;
  }
  if (!before || BROKEN_OFF.test(last.text)) return false;
  const isBegun = ({ word }: SaidWord) => UNFINISHED.has(word) || SENTENCE_STARTS.has(word);
  if (ONCE_MORE.has(last.word)) return !attempt.every(isBegun);
  return NO.has(last.word) && (endsWholeSentence(before) || (!PHRASE_END.test(last.text) && !isBegun(first)));
}

/** Whether an attempt, whose first `same` words were said again, has something that was meant and would be lost. */
function isMeant(said: readonly SaidWord[], from: number, again: number, same: number): boolean {
  const attempt = said.slice(from, again);
  const last = attempt.at(-1)!;
  const wordsAgain = attempt.slice(0, same).map(({ word }) => word);
  if (isSetPhrase(wordsAgain) || isSaidOnceMore(said, from, again, same)) return true;
  const saidAgain = new Set(wordsAgain);
  const isLost = (one: SaidWord) => !saidAgain.has(one.word) && !(one === last && isFragment(one));
  if (attempt.some((one) => isLost(one) || isNumber(one) || QUESTION.test(one.text))) return true;

  // A sentence goes on from what the one before ended with: "This is the lens. The lens is …"
  if (endsWholeSentence(last) && from > 0 && !endsWholeSentence(said[from - 1]!)) return true;
  if (attempt.length === 1) return !STUMBLED.has(last.word) && !BROKEN_OFF.test(last.text);
  const isMore = JOINING.has(attempt[0]!.word) && last.word === said[from - 1]?.word;
  if (attempt.length === 2 && (isMore || JOINING.has(last.word))) return true;
  const isOver = again + same === said.length || endsWholeSentence(said[again + same - 1]!);
  // Somebody else may take it up: "I like it. I like it too."
  if (attempt.length <= SHORT && (isOver || endsWholeSentence(last))) return true;
  if (areSteps(said, from, again)) return true;
  return !isBrokenOff(last) && (isRound(said, from, again) || isTakenUp(said, from, again));
}

export type Repeat = {
  /** Where the attempt began and where it was started again: the words between the two can go. */
  from: number;
  again: number;
  /** They may be meant. */
  isDoubtful: boolean;
};

/** The attempts that were started again, in order. A doubtful one can have others in it. */
export function findRepeats(said: readonly SaidWord[]): Repeat[] {
  const repeats: Repeat[] = [];
  let offered = 0;
  for (let from = 0; from < said.length - 1; ) {
    const repeat = repeatAt(said, from);
    // Over the end of an offered one, it is the same once more: "breathe {in, breathe} in".
    const isNew = !!repeat && (from >= offered || (!repeat.isDoubtful && repeat.again <= offered));
    if (isNew) repeats.push(repeat);
    if (isNew && repeat.isDoubtful) offered = repeat.again;
    from = isNew && !repeat.isDoubtful ? repeat.again : from + 1;
  }
  return repeats;
}

/** The best restart after `from`: one that can't be meant comes first, then the longest repetition. */
function repeatAt(said: readonly SaidWord[], from: number): Repeat | null {
  const { word, start } = said[from]!;
  let best: Repeat | null = null;
  let most = 0;
  for (let again = from + 1; word && again <= from + WORDS_ON && again < said.length; again++) {
    if (said[again]!.start - start > SECONDS_ON) break;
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
