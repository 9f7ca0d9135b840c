/** The speed of clips. What follows on the track moves with a clip's end, and sound that was taken out of a video keeps step. */

import { secondAt, timeOfSecond } from '#shared/motion/ramp.ts';
import { hasSpeed, withSpeed } from '#shared/motion/speed.ts';
import { allFinite } from '#shared/numbers.ts';
import type { Clip } from '#shared/project.ts';
import { detachedSounds } from '#shared/timeline/clipParts.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';
import { get } from '../core.ts';
import { movedAfter, rippleClips } from './clips.ts';

/** A sound that was taken out of a video at the speed that this has now; as it is where it also belongs to other parts. */
function atSpeedOf(sound: Clip, video: Clip, changed: Clip): Clip {
  const frame = 1 / get().project.fps;
  const end = clipEnd(video);
  if (sound.start < video.start - frame || clipEnd(sound) > end + frame) return sound;
  // The video's end was rounded to a frame.
  const timeOf = (t: number) => (t > end - frame ? clipEnd(changed) : timeOfSecond(changed, secondAt(video, t)));
  const { footage, ...kept } = sound;
  const start = timeOf(sound.start);
  const duration = timeOf(clipEnd(sound)) - start;
  // Along a ramp a part has a speed of its own.
  const faster = changed.ramp?.length ? sound.duration / duration : changed.speed / video.speed;
  return duration > 0 ? { ...kept, start, duration, speed: sound.speed * faster } : sound;
}

/** Puts a clip at another speed in place of itself, with its sound; the clips after it on its track move with its end. */
export function changeClipSpeed(clip: Clip, changed: Clip): void {
  if (!allFinite(changed, clip)) return;
  const { clips, fps } = get().project;
  const isUnder = (sound: Clip) =>
    Math.min(clipEnd(sound), clipEnd(clip)) - Math.max(sound.start, clip.start) > 1 / fps;
  const sounds = detachedSounds(clips, clip)
    .filter(isUnder)
    .map((sound) => atSpeedOf(sound, clip, changed));
  const changes = new Map([changed, ...sounds].map((one) => [one.id, one]));
  rippleClips(changes, movedAfter(clip, changed.duration - clip.duration));
}

/** Constant speed; the clips after it on its track move with its end. */
export function setSpeed(id: string, speed: number): void {
  const { clips, assets, fps } = get().project;
  const clip = clips[id];
  if (clip && hasSpeed(clip)) changeClipSpeed(clip, withSpeed(clip, speed, assets[clip.assetId ?? ''], fps));
}
