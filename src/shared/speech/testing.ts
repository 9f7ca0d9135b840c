/** For tests: sounds that are loud and quiet in turn, for so many seconds each. */

import type { LoudnessLevels } from './silence.ts';

export function soundLevels(...lengths: number[]): LoudnessLevels {
  const data = lengths.flatMap((length, i) => Array<number>(Math.round(length * 100)).fill(i % 2 ? -70 : -20));
  return { data, perSecond: 100 };
}

/** A voice in a quiet room: five syllables a second, as loud as `peak`. */
export function voiceLevels(peak: number, ...lengths: number[]): LoudnessLevels {
  const { data, perSecond } = soundLevels(...lengths);
  return { data: Array.from(data, (level, i) => (level < -40 ? -80 : peak - (i % 20 < 11 ? 0 : 18))), perSecond };
}
