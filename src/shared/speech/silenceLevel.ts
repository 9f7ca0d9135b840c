/** The level, in dB, under which a recording is silent. */

import { clamp } from '../numbers.ts';
import { DEFAULT_SILENCE, type LoudnessLevels, readingRange } from './silence.ts';

/** The highest and the lowest result where speech and silence can't be told apart. */
const UNCLEAR = -40;
const UNHEARD = -60;
const LEAST_CONTRAST = 10;
/** A recorded room is never as quiet. */
const NOTHING = -95;
/** dB. Speech begins at least this much over the room's own noise. */
const OVER_NOISE = 6;
const UNDER_VOICE = 18;
/** A voice has nothing so far below it. */
const FAR_UNDER_VOICE = 35;
const LOWEST = -70;

/** Measures the level for a stretch of the file, in whole dB: over its quietest moments, and well under the voice. */
export function autoThreshold(levels: LoudnessLevels, from: number, to: number): number {
  let [first, last] = readingRange(levels, from, to);
  // What comes before and after the recording says nothing of the room in which that was made.
  while (first < last && levels.data[first]! <= NOTHING) first++;
  while (first < last && levels.data[last - 1]! <= NOTHING) last--;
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
  const isTalk = levelAt(0.9) - noise >= LEAST_CONTRAST;
  // Where someone speaks only now and then, the voice is in the loudest moments.
  const voice = levelAt(isTalk ? 0.9 : 0.99);
  // All of it is kept: a quiet voice may be in there.
  if (!isTalk && voice - noise < 2 * LEAST_CONTRAST) return clamp(noise, UNHEARD, UNCLEAR);
  const between = Math.min(noise + 0.35 * (voice - noise), voice - UNDER_VOICE);
  const lowest = clamp(voice - FAR_UNDER_VOICE, LOWEST, -55);
  return clamp(Math.round(Math.max(between, noise + OVER_NOISE)), lowest, -25);
}

/** The usual level `wanted`, or a lower one where soft words or a quiet voice would lie under it. */
export function firstThreshold(levels: LoudnessLevels, from: number, to: number, wanted: number): number {
  return Math.min(wanted, autoThreshold(levels, from, to));
}

/** dB. */
const CLOSE = 12;
/** So much of a second of talk is close to its loudest moment: less of steps and birds, more of wind and traffic. */
const LEAST_CLOSE = 0.38;
const MOST_CLOSE = 0.85;

/** Whether what is louder than `threshold` rises and falls as a voice does. */
function soundsLikeTalk({ data, perSecond }: LoudnessLevels, threshold: number): boolean {
  const shares: number[] = [];
  for (let from = 0; from + perSecond <= data.length; from += perSecond) {
    const second = Array.from({ length: perSecond }, (_, i) => data[from + i]!);
    const close = Math.max(...second) - CLOSE;
    if (close >= threshold) shares.push(second.filter((level) => level >= close).length / perSecond);
  }
  const usual = shares.sort((a, b) => a - b)[shares.length >> 1] ?? 0;
  return usual > LEAST_CLOSE && usual < MOST_CLOSE;
}

const talkLevels = new WeakMap<LoudnessLevels, number>();

/** The level that finds a file's talk. The usual one is lowered for a quiet voice, one that the user chose isn't. */
export function talkThreshold(levels: LoudnessLevels, wanted: number): number {
  if (wanted !== DEFAULT_SILENCE.threshold) return wanted;
  let found = talkLevels.get(levels);
  if (found === undefined) {
    const first = firstThreshold(levels, 0, levels.data.length / levels.perSecond, wanted);
    found = soundsLikeTalk(levels, first) ? first : wanted;
    talkLevels.set(levels, found);
  }
  return found;
}
