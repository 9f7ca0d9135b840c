/** Turns a fade into keyframes of the volume, which go on over a cut. */

import { type Keyframe, keyTime, keyToTimeline, volumeAt } from '../motion/keyframes.ts';
import type { Clip } from '../project.ts';
import { clipEnd } from '../timeline/tracks.ts';

/** The clip with one of its fades written as volume keyframes. It sounds the same. */
export function fadeAsKeyframes(clip: Clip, side: 'fadeIn' | 'fadeOut'): Clip {
  const length = clip[side];
  const silent = side === 'fadeIn' ? clip.start : clipEnd(clip);
  const full = side === 'fadeIn' ? silent + length : silent - length;
  const line = clip.keys?.volume ?? [];
  const faded = (t: number, ease: Keyframe['ease']): Keyframe => ({
    t: keyTime(clip, t),
    v: (volumeAt(clip, t) * Math.abs(t - silent)) / length,
    ease,
  });

  const [from, to] = [faded(Math.min(silent, full), 'linear'), faded(Math.max(silent, full), 'linear')];
  const inside = line.filter((key) => key.t > from.t && key.t < to.t);
  const volume = [
    ...line.filter((key) => key.t < from.t),
    from,
    ...inside.map((key) => ({ ...key, ...faded(keyToTimeline(clip, key.t), key.ease) })),
    to,
    ...line.filter((key) => key.t > to.t),
  ];
  return { ...clip, [side]: 0, keys: { ...clip.keys, volume } };
}
