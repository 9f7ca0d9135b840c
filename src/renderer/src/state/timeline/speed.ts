/**
 * The speed of clips. Later clips on the track move with a clip's end, and its detached sound stays in sync. Speed
 * ramps are set in `motion.ts`.
 */

import { secondAt, timeOfSecond } from '#shared/motion/ramp.ts';
import { hasSpeed, withSpeed } from '#shared/motion/speed.ts';
import { allFinite } from '#shared/numbers.ts';
import type { Clip } from '#shared/project.ts';
import { detachedSounds } from '#shared/timeline/clipParts.ts';
import { clipEnd, lockedTracks, snapIfOnFrame } from '#shared/timeline/tracks.ts';
import { get } from '../core.ts';
import { clipsById, movedAfter, rippleClips } from './clips.ts';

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

/** A clip, the same one at another speed, and the detached sounds under it as they are then. */
type SpeedChange = { clip: Clip; changed: Clip; sounds: Clip[] };

/** Sounds on a locked track stay as they are. */
function withSounds(clip: Clip, changed: Clip): SpeedChange {
  const { project } = get();
  const locked = lockedTracks(project);
  const isUnder = (sound: Clip) =>
    Math.min(clipEnd(sound), clipEnd(clip)) - Math.max(sound.start, clip.start) > 1 / project.fps;
  const sounds = detachedSounds(project.clips, clip).filter((sound) => isUnder(sound) && !locked.has(sound.trackId));
  return { clip, changed, sounds: sounds.map((sound) => atSpeedOf(sound, clip, changed)) };
}

/** Changes the speed of clips and of their sounds. Later clips on their tracks move with their ends. */
function changeSpeeds(all: readonly SpeedChange[]): void {
  const { clips, fps } = get().project;
  const isChanged = (sound: Clip) => sound !== clips[sound.id];
  const along = new Set(all.flatMap(({ sounds }) => sounds.filter(isChanged)).map(({ id }) => id));
  const speeds = all
    // A sound that is changed with its video isn't changed again by itself.
    .filter(({ clip, changed }) => allFinite(changed, clip) && !along.has(clip.id))
    // A video comes before the sound that begins with it.
    .sort((a, b) => a.clip.start - b.clip.start || Number(a.clip.kind === 'audio') - Number(b.clip.kind === 'audio'));
  const moves = speeds.map(({ clip, changed }) => movedAfter(clip, changed.duration - clip.duration));
  const startOf = (other: Clip) => moves.reduce((start, move) => start + move(other) - other.start, other.start);
  const changes = new Map<string, Clip>();
  for (const { clip, changed, sounds } of speeds) {
    // A sound that is changed by itself can have moved with a part of its video.
    const start = snapIfOnFrame(changes.get(clip.id)?.start ?? startOf(clip), fps);
    changes.set(clip.id, { ...changed, start });
    const by = start - clip.start;
    for (const sound of sounds) {
      // One that also belongs to other parts goes where the first of them goes.
      if (isChanged(sound) || !changes.has(sound.id)) changes.set(sound.id, { ...sound, start: sound.start + by });
    }
  }
  if (changes.size) rippleClips(changes, startOf);
}

/** Replaces a clip by `changed`, which is the same one at another speed. */
export function changeClipSpeed(clip: Clip, changed: Clip): void {
  changeSpeeds([withSounds(clip, changed)]);
}

/** Sets a constant speed; later clips on the track move with the clip's end. */
export function setSpeed(id: string, speed: number): void {
  setSpeeds([id], speed);
}

/** The same for several clips at once. */
export function setSpeeds(ids: string[], speed: number): void {
  const { assets, fps } = get().project;
  const clips = clipsById(ids).filter(hasSpeed);
  changeSpeeds(clips.map((clip) => withSounds(clip, withSpeed(clip, speed, assets[clip.assetId ?? ''], fps))));
}
