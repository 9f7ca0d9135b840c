/**
 * The speed of clips. Later clips on the track move with a clip's end, and its detached sound stays in sync. Speed
 * ramps are set in `motion.ts`.
 */

import { secondAt, timeOfSecond } from '#shared/motion/ramp.ts';
import { hasSpeed, withSpeed } from '#shared/motion/speed.ts';
import { allFinite } from '#shared/numbers.ts';
import type { Clip } from '#shared/project.ts';
import { detachedSounds } from '#shared/timeline/clipParts.ts';
import { clipEnd, lockedTracks } from '#shared/timeline/tracks.ts';
import { get } from '../core.ts';
import { movedAfter, rippleClips } from './clips.ts';

/** The detached sound of a video at the video's new speed. It stays as it is if it also belongs to other parts. */
function atSpeedOf(sound: Clip, video: Clip, changed: Clip): Clip {
  const frame = 1 / get().project.fps;
  const end = clipEnd(video);
  if (sound.start < video.start - frame || clipEnd(sound) > end + frame) return sound;
  // The video's end was rounded to a frame.
  const timeOf = (t: number) => (t > end - frame ? clipEnd(changed) : timeOfSecond(changed, secondAt(video, t)));
  const { footage, ...kept } = sound;
  const start = timeOf(sound.start);
  const duration = timeOf(clipEnd(sound)) - start;
  // With a speed ramp, every part has a speed of its own.
  const faster = changed.ramp?.length ? sound.duration / duration : changed.speed / video.speed;
  return duration > 0 ? { ...kept, start, duration, speed: sound.speed * faster } : sound;
}

/**
 * Replaces a clip by `changed`, which is the same one at another speed. Its detached sound changes with it, except on a
 * locked track, and later clips on its track move with its end.
 */
export function changeClipSpeed(clip: Clip, changed: Clip): void {
  if (!allFinite(changed, clip)) return;
  const { project } = get();
  const { clips, fps } = project;
  const locked = lockedTracks(project);
  const isUnder = (sound: Clip) =>
    Math.min(clipEnd(sound), clipEnd(clip)) - Math.max(sound.start, clip.start) > 1 / fps;
  const sounds = detachedSounds(clips, clip)
    .filter((sound) => isUnder(sound) && !locked.has(sound.trackId))
    .map((sound) => atSpeedOf(sound, clip, changed));
  const changes = new Map([changed, ...sounds].map((one) => [one.id, one]));
  rippleClips(changes, movedAfter(clip, changed.duration - clip.duration));
}

/** Sets a constant speed; later clips on the track move with the clip's end. */
export function setSpeed(id: string, speed: number): void {
  const { clips, assets, fps } = get().project;
  const clip = clips[id];
  if (clip && hasSpeed(clip)) changeClipSpeed(clip, withSpeed(clip, speed, assets[clip.assetId ?? ''], fps));
}
