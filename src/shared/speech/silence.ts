/** The pauses in a sound, found by how loud it is. */

import { timelineTime } from '../motion/ramp.ts';
import { clamp, snapToFrame } from '../numbers.ts';
import type { Clip } from '../project.ts';
import { clipEnd, minClipDuration, type Span } from '../timeline/tracks.ts';

/** How loud a media file is, from its second 0 on. */
export type LoudnessLevels = {
  /** One reading after the other, in dB. */
  data: ArrayLike<number>;
  perSecond: number;
};

/** The readings of a stretch of the file: the first one, and the one after the last. */
export function readingRange(
  { data, perSecond }: LoudnessLevels,
  from: number,
  to: number,
): [first: number, next: number] {
  return [Math.max(0, Math.floor(from * perSecond)), Math.min(data.length, Math.ceil(to * perSecond))];
}

/** The loudest reading between two seconds of the file, in dB. */
export function loudestLevel({ data, perSecond }: LoudnessLevels, from: number, to: number): number {
  let most = -100;
  for (let i = Math.max(0, Math.floor(from * perSecond)); i < to * perSecond; i++)
    most = Math.max(most, data[i] ?? -100);
  return most;
}

export type SilenceSettings = {
  /** dB. What is quieter is a pause. */
  threshold: number;
  /** Seconds. */
  minSilence: number;
  /** Seconds left on each side of a silence, so that no word is clipped. */
  padding: number;
  /** Seconds of fade on each side of a cut. */
  soft: number;
};

export const DEFAULT_SILENCE: SilenceSettings = { threshold: -40, minSilence: 0.5, padding: 0.12, soft: 0.02 };

/** The fades to choose from, in seconds. */
export const SOFT_CUTS = [0, 0.01, 0.02, 0.04, 0.08];

/** A louder moment this short, in seconds, doesn't end a pause. */
const BLIP = 0.04;
/** Seconds. */
const SHORTEST_SILENCE = 0.05;

/** The silences of a file between two of its seconds, in its own time. Where its sound has ended, its picture may go on. */
export function findSilences(
  levels: LoudnessLevels,
  from: number,
  to: number,
  { threshold, minSilence, padding }: Omit<SilenceSettings, 'soft'>,
): Span[] {
  const { data, perSecond } = levels;
  const [first] = readingRange(levels, from, to);
  const last = Math.round(to * perSecond);
  const blip = Math.max(1, Math.round(BLIP * perSecond));

  const silences: Span[] = [];
  const add = (quietFrom: number, quietTo: number) => {
    if ((quietTo - quietFrom) / perSecond < minSilence) return;
    // Beyond the two ends there is no word to keep.
    const start = quietFrom / perSecond + (quietFrom > first ? padding : 0);
    const end = quietTo / perSecond - (quietTo < last ? padding : 0);
    if (end - start >= SHORTEST_SILENCE) silences.push({ start, end });
  };

  let quietFrom = first;
  let quietTo = first;
  for (let i = first; i < last; i++) {
    if ((data[i] ?? -100) >= threshold) continue;
    if (quietTo === quietFrom || i - quietTo > blip) {
      add(quietFrom, quietTo);
      quietFrom = i;
    }
    quietTo = i + 1;
  }
  add(quietFrom, quietTo);
  return silences;
}

/** Stretches of a clip's file as they lie on the timeline, on whole frames; what is shorter than one is left out. */
export function toTimeline(stretches: readonly Span[], clip: Clip, fps: number): Span[] {
  const at = (second: number) => snapToFrame(clamp(timelineTime(clip, second), clip.start, clipEnd(clip)), fps);
  return stretches
    .map(({ start, end }) => ({ start: at(start), end: at(end) }))
    .filter(({ start, end }) => end - start >= minClipDuration({ fps }));
}

export function totalLength(spans: readonly Span[]): number {
  return spans.reduce((sum, { start, end }) => sum + end - start, 0);
}
