/** Finds where spoken words begin and end in their file: the speech model knows it roughly, the loudness exactly. */

import { countWhile } from '../binarySearch.ts';
import type { HeardWord } from '../media.ts';
import { clamp } from '../numbers.ts';
import { type Span, spanAfter } from '../timeline/tracks.ts';
import { type LoudnessLevels, readingRange } from './silence.ts';
import { plain } from './words.ts';

/** Seconds. A shorter dip doesn't end a stretch of sound, and a shorter tick is none. */
const SHORTEST_DIP = 0.1;
const SHORTEST_TICK = 0.05;

/** The stretches of sound between two seconds of a file, in order. */
export function soundRuns(levels: LoudnessLevels, from: number, to: number, threshold: number): Span[] {
  const { data, perSecond } = levels;
  const [first, last] = readingRange(levels, from, to);
  const dip = Math.round(SHORTEST_DIP * perSecond);
  const tick = Math.round(SHORTEST_TICK * perSecond);
  const runs: Span[] = [];
  let start = first;
  let end = first;
  const add = () => {
    if (end - start >= tick) runs.push({ start: start / perSecond, end: end / perSecond });
  };
  for (let i = first; i < last; i++) {
    if (data[i]! < threshold) continue;
    if (end === start || i - end >= dip) {
      add();
      start = i;
    }
    end = i + 1;
  }
  add();
  return runs;
}

export type PlacedWord = Span & {
  /** The index of the stretch of sound that the word is in; −1 when it is in none, and has no place. */
  run: number;
};

const NOWHERE: PlacedWord = { run: -1, start: 0, end: 0 };

/** Seconds that a word may lie outside its sound. */
const REACH = 0.3;
/** The model is more often late than early: sound that ended before a word was heard counts as nearer by this factor. */
const LATE = 0.7;
/** Seconds by which a word with a soft beginning can be heard before its sound. */
const AHEAD = 0.5;

/** The index of the stretch of sound, not before `first`, in which a word of that time is; −1 for none. */
function nearestRun(t: number, runs: readonly Span[], first: number): number {
  let nearest = -1;
  let least = Number.POSITIVE_INFINITY;
  for (let i = first; i < runs.length; i++) {
    const { start, end } = runs[i]!;
    if (start > t + AHEAD) break;
    const away = t < start ? start - t : Math.max(0, t - end) * LATE;
    if (away < least && (t < start || away <= REACH)) {
      nearest = i;
      least = away;
    }
  }
  return nearest;
}

function quietestMoment({ data, perSecond }: LoudnessLevels, from: number, to: number): number {
  const first = Math.max(0, Math.round(from * perSecond));
  const last = Math.min(data.length - 1, Math.round(to * perSecond));
  if (first > last) return from;
  let quiet = first;
  for (let i = first; i <= last; i++) if (data[i]! < data[quiet]!) quiet = i;
  return quiet / perSecond;
}

/** Seconds that are left to a word at least. */
const LEAST = 0.02;
/** One word ends about this long before the next is heard, in seconds, give or take `ABOUT`. */
const BEFORE_NEXT = 0.12;
const ABOUT = 0.08;

/** Where a word that begins at `edge` ends and the next one of its run begins, by the times at which they were heard. */
function wordBoundary(levels: LoudnessLevels, run: Span, edge: number, heard: number, next: number): number {
  const target = Math.max(heard + LEAST, next - BEFORE_NEXT);
  const from = Math.max(edge + LEAST, target - ABOUT);
  const to = Math.min(run.end - LEAST, Math.max(from, target + ABOUT));
  return to > from ? quietestMoment(levels, from, to) : Math.min(run.end, from);
}

/**
 * The places of the words heard between two seconds of a file, one for each word. Those said in one breath lie side by
 * side from where the sound begins to where it ends.
 */
export function placeWords(
  words: readonly Pick<HeardWord, 't'>[],
  runs: readonly Span[],
  levels: LoudnessLevels,
  from: number,
  to: number,
): PlacedWord[] {
  const times: number[] = [];
  const found: number[] = [];
  let run = 0;
  for (const [i, { t }] of words.entries()) {
    const time = Math.max(t, times[i - 1] ?? t);
    times.push(time);
    found.push(time < from - REACH || time > to + REACH ? -1 : nearestRun(time, runs, run));
    run = Math.max(run, found[i]!);
  }

  const placed = words.map(() => NOWHERE);
  const heard = [...found.keys()].filter((i) => found[i] !== -1);
  for (const [at, i] of heard.entries()) {
    const index = found[i]!;
    const sound = runs[index]!;
    const before = placed[heard[at - 1] ?? -1];
    const next = heard[at + 1];
    const start = before?.run === index ? before.end : sound.start;
    const inSound = (word: number) => clamp(times[word]!, sound.start, sound.end);
    const isLast = next === undefined || found[next] !== index;
    const end = isLast ? sound.end : wordBoundary(levels, sound, start, inSound(i), inSound(next));
    placed[i] = { run: index, start, end };
  }
  return placed;
}

/** Longer sound without words may be meant: music, a laugh. In seconds. */
export const LONGEST_NOISE = 1.2;
/** Seconds in which a letter is said, at least. */
const LETTER = 0.06;

/** The least time that a word takes. The model's `end` is when its last piece begins. */
function heardSpan({ text, t, end }: HeardWord): Span {
  return { start: t, end: Math.max(end, t + plain(text).length * LETTER) };
}

/** Seconds. Sound is part of a word from so long before it until so long after its last piece began or it ended. */
const OWN_BEFORE = 0.1;
const OWN_AFTER_PIECE = 0.5;
const OWN_AFTER = 0.25;

/** Seconds in which a digit is said, at most: "33" is three words. */
const DIGIT = 0.7;

/** Until when a word can last: `after` seconds from the beginning of its last piece, and longer where it is a number. */
export function latestEnd({ text, t, end }: HeardWord, after: number): number {
  const digits = text.match(/\p{N}/gu)?.length ?? 0;
  return Math.max(Math.max(t, end) + after, t + digits * DIGIT);
}

/** A stretch of sound. Other sound that lies within `own` belongs to its words; null where it has no words. */
type Sound = Span & { own: Span | null };

function isPartOf({ start, end, own }: Sound, word: Sound): boolean {
  if (own || !word.own) return false;
  return end - start <= LONGEST_NOISE && start <= word.own.end && end >= word.own.start;
}

/** Seconds by which the model is often early or late. */
const UNSURE = 0.1;

/** The stretches of sound between two seconds of a file, and where its words are in them. */
export function hearRuns(
  words: readonly HeardWord[],
  levels: LoudnessLevels,
  from: number,
  to: number,
  threshold: number,
): { runs: Span[]; placed: PlacedWord[] } {
  const sounds = soundRuns(levels, from, to, threshold).map((run): Sound => ({ ...run, own: null }));
  for (const [i, { run }] of placeWords(words, sounds, levels, from, to).entries()) {
    const sound = sounds[run];
    if (!sound) continue;
    const word = words[i]!;
    const end = Math.max(latestEnd(word, OWN_AFTER_PIECE), heardSpan(word).end + OWN_AFTER);
    sound.own = { start: sound.own?.start ?? word.t - OWN_BEFORE, end };
  }
  // A soft syllable can part a word's sound in two.
  const runs: Sound[] = [];
  for (const sound of sounds) {
    const last = runs.at(-1);
    if (last && (isPartOf(sound, last) || isPartOf(last, sound)))
      runs[runs.length - 1] = { start: last.start, end: sound.end, own: last.own ?? sound.own };
    else runs.push(sound);
  }
  const placed = placeWords(words, runs, levels, from, to);
  // Noise can cover the soft beginning or end of a word.
  for (const [i, word] of placed.entries()) {
    const run = runs[word.run];
    if (!run) continue;
    const { start, end } = heardSpan(words[i]!);
    const isFirst = placed[i - 1]?.run !== word.run;
    const isLast = placed[i + 1]?.run !== word.run;
    if (isFirst && run.start - start > UNSURE)
      run.start = word.start = Math.max(start, runs[word.run - 1]?.end ?? from);
    if (isLast && end - run.end > UNSURE) run.end = word.end = Math.min(end, runs[word.run + 1]?.start ?? to);
  }
  return { runs, placed };
}

/** What is heard in stretches of the file, which are in order and apart. A word belongs to the one that has its middle. */
export function heardWithin(
  stretches: readonly Span[],
  { runs, placed }: { runs: readonly Span[]; placed: readonly PlacedWord[] },
): { runs: Span[]; placed: PlacedWord[] } {
  const left = stretches.flatMap((stretch) => {
    const inside = runs.slice(
      spanAfter(runs, stretch.start),
      countWhile(runs, ({ start }) => start < stretch.end),
    );
    return inside.map(({ start, end }) => ({
      start: Math.max(start, stretch.start),
      end: Math.min(end, stretch.end),
    }));
  });
  const within = ({ run, start, end }: PlacedWord): PlacedWord => {
    const middle = (start + end) / 2;
    const index = spanAfter(left, middle);
    const own = left[index];
    if (run === -1 || !own || own.start > middle) return NOWHERE;
    return { run: index, start: Math.max(start, own.start), end: Math.min(end, own.end) };
  };
  return { runs: left, placed: placed.map(within) };
}
