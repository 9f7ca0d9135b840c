/** The beats found in a clip's music, and where they fall on the timeline. */

import type { BeatsResult } from '../media.ts';
import { keyToTimeline } from '../motion/keyframes.ts';
import type { Clip } from '../project.ts';
import { TOUCH } from '../timeline/tracks.ts';

export type ClipBeats = BeatsResult & { show: 'all' | 'strong' };

export type Beat = {
  /** Timeline seconds. */
  t: number;
  strong: boolean;
};

/** The beats that a clip shows. */
export function beatsOnTimeline(clip: Clip): Beat[] {
  const { beats, offset, duration, speed } = clip;
  if (!beats) return [];
  const end = offset + duration * speed;
  const strong = new Set(beats.strong);
  return (beats.show === 'strong' ? beats.strong : beats.times)
    .filter((s) => s >= offset - TOUCH && s <= end + TOUCH)
    .map((s) => ({ t: keyToTimeline(clip, s), strong: strong.has(s) }));
}
