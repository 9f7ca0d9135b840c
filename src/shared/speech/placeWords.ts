/** Where spoken words really sit in their file: the model hears their times roughly, the loudness tells their edges. */

import type { HeardWord } from '../media.ts';
import { clamp } from '../numbers.ts';
import type { Span } from '../timeline/tracks.ts';
import type { LoudnessLevels } from './silence.ts';

/** dB, where speech and silence can't be told apart. */
const UNCLEAR = -40;
const LEAST_CONTRAST = 10;
/** So much over the room's own noise begins speech, at least. */
const OVER_NOISE = 6;
const UNDER_VOICE = 18;

/** The readings of a stretch of the file. */
function readings({ data, perSecond }: LoudnessLevels, from: number, to: number): [first: number, last: number] {
  return [Math.max(0, Math.floor(from * perSecond)), Math.min(data.length, Math.ceil(to * perSecond))];
}

/** The level, in whole dB, under which a stretch of the file is silent: over its quietest moments, and well under the voice. */
export function autoThreshold(levels: LoudnessLevels, from: number, to: number): number {
  const [first, last] = readings(levels, from, to);
  if (last - first < levels.perSecond / 2) return UNCLEAR;

  const counts = new Uint32Array(101);
  for (let i = first; i < last; i++) counts[clamp(-levels.data[i]!, 0, 100)]!++;
  /** The level that so great a share of the readings doesn't exceed. */
  const levelAt = (share: number) => {
    let left = (last - first) * share;
    let quiet = counts.length;
    while (left > 0 && quiet > 0) left -= counts[--quiet]!;
    return -quiet;
  };
  const noise = levelAt(0.03);
  const voice = levelAt(0.9);
  if (voice - noise < LEAST_CONTRAST) return UNCLEAR;
  const between = Math.min(noise + 0.35 * (voice - noise), voice - UNDER_VOICE);
  return clamp(Math.round(Math.max(between, noise + OVER_NOISE)), -55, -25);
}

/** Seconds. A shorter dip doesn't end a stretch of sound, and a shorter tick is none. */
const SHORTEST_DIP = 0.1;
const SHORTEST_TICK = 0.05;

/** The stretches of sound between two seconds of a file, in order. */
export function soundRuns(levels: LoudnessLevels, from: number, to: number, threshold: number): Span[] {
  const { data, perSecond } = levels;
  const [first, last] = readings(levels, from, to);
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
/** The model rather hears a word late than early. */
const LATE = 0.7;
/** How far after a word sound is still looked for, in seconds. */
const AHEAD = 0.5;

/** The index of the stretch of sound, not before `first`, in which a word of that time is; −1 for none. */
function runOf(t: number, runs: readonly Span[], first: number): number {
  let nearest = -1;
  let least = Number.POSITIVE_INFINITY;
  for (let i = first; i < runs.length; i++) {
    const { start, end } = runs[i]!;
    const away = t < start ? start - t : Math.max(0, t - end) * LATE;
    if (away < least) {
      nearest = i;
      least = away;
    }
    if (start > t + AHEAD) break;
  }
  return least <= REACH ? nearest : -1;
}

function quietest({ data, perSecond }: LoudnessLevels, from: number, to: number): number {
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
function joint(levels: LoudnessLevels, run: Span, edge: number, heard: number, next: number): number {
  const target = Math.max(heard + LEAST, next - BEFORE_NEXT);
  const from = Math.max(edge + LEAST, target - ABOUT);
  const to = Math.min(run.end - LEAST, Math.max(from, target + ABOUT));
  return to > from ? quietest(levels, from, to) : Math.min(run.end, from);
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
    found.push(time < from - REACH || time > to + REACH ? -1 : runOf(time, runs, run));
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
    const end = isLast ? sound.end : joint(levels, sound, start, inSound(i), inSound(next));
    placed[i] = { run: index, start, end };
  }
  return placed;
}
