/** For tests: a sound that is loud and quiet in turn, for so many seconds each. */

import type { LoudnessLevels } from './silence.ts';

export function sound(...lengths: number[]): LoudnessLevels {
  const data = lengths.flatMap((length, i) => Array<number>(Math.round(length * 100)).fill(i % 2 ? -70 : -20));
  return { data, perSecond: 100 };
}
