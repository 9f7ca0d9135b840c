/** Where the beats found in a clip's music fall on the timeline. */

import { keyToTimeline } from '../motion/keyframes.ts';
import type { Clip } from '../project.ts';
import { clipEnd, TOUCH } from '../tracks.ts';

export type Beat = {
  /** Timeline seconds. */
  t: number;
  strong: boolean;
};

/** The beats that a clip shows. */
export function beatsOnTimeline(clip: Clip): Beat[] {
  const { beats } = clip;
  if (!beats) return [];
  const strong = new Set(beats.strong);
  return (beats.show === 'strong' ? beats.strong : beats.times)
    .map((s) => ({ t: keyToTimeline(clip, s), strong: strong.has(s) }))
    .filter(({ t }) => t >= clip.start - TOUCH && t <= clipEnd(clip) + TOUCH);
}
