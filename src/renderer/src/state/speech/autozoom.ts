/** Auto zoom: the picture comes closer while someone talks. Zooms on chosen words are in `jobs/speech/wordZoom.ts`. */

import { soundOf } from '#shared/motion/clipTime.ts';
import { type Keyframe, keyedTransform, keyTime, setInterp, transformValue } from '#shared/motion/keyframes.ts';
import { putList } from '#shared/motion/keyPaths.ts';
import { snapToFrame } from '#shared/numbers.ts';
import type { Clip } from '#shared/project.ts';
import { type AutoZoomSettings, speechRanges, type ZoomKey, zoomKeys } from '#shared/speech/autozoom.ts';
import type { LoudnessLevels } from '#shared/speech/silence.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';
import { get } from '../core.ts';
import { editClip } from '../timeline/clips.ts';

/** Seconds. */
const SHORTEST_PHRASE = 0.05;

/** The keyframes of a zoom for a size that is `base` without it. */
function zoomKeyframes(clip: Clip, zoom: ZoomKey[], base: number, fps: number): Keyframe[] {
  const onFrames = zoom.map((key) => ({ ...key, tl: snapToFrame(key.tl, fps) }));
  const keys = onFrames
    .filter(({ tl }, i) => tl !== onFrames[i + 1]?.tl)
    .map(
      ({ tl, zoom, curve }): Keyframe => ({
        t: keyTime(clip, tl),
        v: base * zoom,
        ease: curve === 'hold' ? 'hold' : 'linear',
      }),
    );
  const gliding = [...keys.keys()].filter((i) => keys[i]!.ease !== 'hold');
  return setInterp(keys, gliding, 'easy');
}

/**
 * Replaces the size keyframes of a clip by ones that come closer while someone talks; without speech it stays as it is.
 * `levels` are those of its `voiceAsset`. Returns the number of phrases, or −1 when there is no such clip.
 */
export function applyAutoZoom(clipId: string, levels: LoudnessLevels, settings: AutoZoomSettings): number {
  const { clips, fps } = get().project;
  const clip = clips[clipId];
  if (!clip || clip.kind === 'audio') return -1;
  const phrases = speechRanges(levels, soundOf(clip, clips), fps, settings)
    .map(({ start, end }) => ({ start: Math.max(start, clip.start), end: Math.min(end, clipEnd(clip)) }))
    .filter(({ start, end }) => end - start > SHORTEST_PHRASE);
  if (!phrases.length) return 0;

  const zoom = zoomKeys(phrases, clip, settings);
  const before = keyedTransform(clip, clip.start);
  const sizes = clip.transform.uniform === false ? (['scale', 'scaleW'] as const) : (['scale'] as const);
  editClip(clipId, (draft) => {
    for (const size of sizes) putList(draft, size, zoomKeyframes(clip, zoom, transformValue(before, size), fps));
  });
  return phrases.length;
}
