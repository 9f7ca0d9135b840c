/** Picking what is to be tracked in a video, by a place or a box on the frame at the playhead. */

import type { Point } from '#shared/geometry.ts';
import { keyTime } from '#shared/motion/keyframes.ts';
import { clamp } from '#shared/numbers.ts';
import type { Clip } from '#shared/project.ts';
import { toPicture } from '#shared/tracking/inPicture.ts';
import type { TrackSpec } from '#shared/tracking/motionTrack.ts';
import { get } from '../core.ts';

/** Why nothing can be tracked: there is no video to do it in. */
export type NoFootage = 'no-footage';

/** A box with the place of its centre. On the frame, it is in project pixels from the frame's centre. */
export type SubjectBox = Point & { w: number; h: number };

/** A video file's clip; others have no footage to track. */
export function hasFootage({ kind, assetId }: Clip): boolean {
  return kind === 'video' && !!assetId;
}

/** Sides of boxes are at least this share of the picture's. */
const SMALLEST = 0.02;

/** What there is to track: the nearest face, or whatever is inside a box. */
export type TrackedSubject = 'face' | 'inside';

/** Places and sizes are shares of the footage's picture, `t` its second. */
export function subjectSpec(subject: TrackedSubject, { x, y, w, h }: SubjectBox, t: number): TrackSpec {
  const at = placeOf({ x, y }, t);
  if (subject === 'face') return { mode: 'face', ...at };
  return { mode: 'box', ...at, w: clamp(w, SMALLEST, 1), h: clamp(h, SMALLEST, 1) };
}

function placeOf({ x, y }: Point, t: number): Point & { t: number } {
  return { x: clamp(x, 0, 1), y: clamp(y, 0, 1), t };
}

/** Where a clip's face is looked for at timeline time `t`: at the frame's middle, in shares of the picture. */
export function middleFace(footage: Clip, t: number): Point & { t: number } {
  return placeOf(toPicture(get().project, footage, 0, 0, t), keyTime(footage, t));
}

/** The face nearest to a point of the frame at timeline time `t`. */
export function faceSpecAt(footage: Clip, { x, y }: Point, t = get().playhead): TrackSpec {
  return specFor('face', footage, { x, y, w: 0, h: 0 }, t);
}

function specFor(subject: TrackedSubject, footage: Clip, box: SubjectBox, t: number): TrackSpec {
  const { x, y, width, height } = toPicture(get().project, footage, box.x, box.y, t);
  return subjectSpec(subject, { x, y, w: box.w / width, h: box.h / height }, keyTime(footage, t));
}

/** Whatever is inside a box drawn on the frame. */
export function boxSpecAt(footage: Clip, box: SubjectBox): TrackSpec {
  return specFor('inside', footage, box, get().playhead);
}
