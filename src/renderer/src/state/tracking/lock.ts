/** Locking a video onto a face or an object, which then stays in place, and stabilising a shaky camera. */

import type { Clip } from '#shared/project.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';
import type { Lock } from '#shared/tracking/follow.ts';
import { DEFAULT_LOCK } from '#shared/tracking/lock.ts';
import { CAMERA_TRACK, type TrackSpec, trackName } from '#shared/tracking/motionTrack.ts';
import { get, set } from '../core.ts';
import { editClip, editWhole } from '../timeline/clips.ts';
import { changeRecord } from '../timeline/editRecord.ts';
import { boxSpecAt, faceSpecAt, hasFootage, type NoFootage, type SubjectBox } from './subject.ts';

/** The value of `drawingBox` while the user draws a box around what a video is to be locked onto. */
export function lockingBox(clipId: string): string {
  return `lock:${clipId}`;
}

/** Locks a clip onto what `subject` picks in its footage at the playhead. The settings of an earlier lock stay. */
export function lockOn(clipId: string, subject: (clip: Clip) => TrackSpec): NoFootage | null {
  const { project, playhead } = get();
  const clip = project.clips[clipId];
  if (!clip || !hasFootage(clip) || playhead < clip.start || playhead > clipEnd(clip)) return 'no-footage';
  const kept = clip.lock && clip.lock.mode !== 'smooth' ? clip.lock : DEFAULT_LOCK;
  const spec = subject(clip);
  // A talk shows its speaker in all its parts, but another thing perhaps only here.
  const change = spec.mode === 'face' ? editWhole : editClip;
  change(clipId, (draft) => {
    draft.lock = { ...kept, track: trackName(spec) };
  });
  set({ drawingBox: null });
  return null;
}

/** Locks a clip onto the face nearest to the frame's middle. */
export function lockFace(clipId: string): NoFootage | null {
  return lockOn(clipId, (clip) => faceSpecAt(clip, { x: 0, y: 0 }));
}

export function lockBox(clipId: string, box: SubjectBox): NoFootage | null {
  return lockOn(clipId, (clip) => boxSpecAt(clip, box));
}

export function setLock(clipId: string, patch: Partial<Omit<Lock, 'track'>>, history = true): void {
  editWhole(clipId, (clip) => changeRecord(clip, 'lock', patch), history);
}

export function unlock(clipId: string): void {
  editWhole(clipId, (clip) => {
    if (clip.lock) clip.lock = null;
  });
}

/** Evens out how the camera moves, all through the clip. */
export function stabilise(clipId: string): NoFootage | null {
  const clip = get().project.clips[clipId];
  if (!clip || !hasFootage(clip)) return 'no-footage';
  editWhole(clipId, (draft) => {
    draft.lock = { mode: 'smooth', smooth: 0.5, fill: true, track: CAMERA_TRACK };
  });
  set({ drawingBox: null });
  return null;
}
