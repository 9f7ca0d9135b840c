/**
 * Masks and colour shapes that follow something in their own clip's footage. `follow.ts` does the same for whole clips.
 */

import type { ColorShape } from '#shared/color/grade.ts';
import type { Mask } from '#shared/layers/mask.ts';
import { type KeyMap, keyTime } from '#shared/motion/keyframes.ts';
import { maskPath, putList } from '#shared/motion/keyPaths.ts';
import type { Clip } from '#shared/project.ts';
import type { FollowLink } from '#shared/tracking/follow.ts';
import { grown } from '#shared/tracking/lock.ts';
import { sampleTrack, trackName } from '#shared/tracking/motionTrack.ts';
import { maskAt, shapeAt } from '#window/engine/masks/trackedMasks.ts';
import { footageTrack } from '#window/engine/tracking/placementSteps.ts';
import { updateColorLayer } from '#window/state/color/grade.ts';
import { get } from '#window/state/core.ts';
import { editClip } from '#window/state/timeline/clips.ts';
import { seenTime } from '#window/state/timeline/propValues.ts';
import { hasFootage, type NoFootage, subjectSpec, type TrackedSubject } from '#window/state/tracking/subject.ts';

type FollowBox = Pick<Mask, 'x' | 'y' | 'w' | 'h'>;
type Tracked = ReturnType<typeof sampleTrack>;

/** Changes the plain value of a property and all its keyframes. */
export function changeValueAndKeys<Prop extends string>(
  values: { [P in Prop]?: number },
  keys: Partial<KeyMap> | undefined,
  prop: Prop,
  to: (value: number) => number,
): void {
  const plain = values[prop];
  if (plain !== undefined) values[prop] = to(plain);
  for (const key of keys?.[prop] ?? []) key.v = to(key.v);
}

function boxOf({ x, y, w, h }: FollowBox): FollowBox {
  return { x, y, w, h };
}

/** A new link to what is at a shape's place at the playhead. */
function linkTo(clip: Clip, now: FollowBox, subject: TrackedSubject): Omit<FollowLink, 'clipId'> {
  const spec = subjectSpec(subject, { ...now, x: 0.5 + now.x, y: 0.5 + now.y }, keyTime(clip, clipTime(clip)));
  return { track: trackName(spec), size: true, ref: 0, pending: true };
}

function clipTime(clip: Clip): number {
  return seenTime(clip, get().playhead);
}

/** Where the followed subject is at the playhead; null while its track isn't loaded. */
function subjectNow(clip: Clip, follow: ColorShape['follow']): Tracked | null {
  const found = follow && !follow.pending && footageTrack(get().project, clip, follow.track);
  return found ? sampleTrack(found.track, keyTime(clip, clipTime(clip))) : null;
}

function layerShape(clip: Clip | undefined, layerId: string): ColorShape | undefined {
  return clip?.color?.layers?.find(({ id }) => id === layerId)?.mask.shape;
}

export function followShape(clipId: string, layerId: string, subject: TrackedSubject): NoFootage | null {
  const { project } = get();
  const clip = project.clips[clipId];
  const shape = layerShape(clip, layerId);
  if (!clip || !hasFootage(clip) || !shape || shape.type === 'none') return 'no-footage';
  const now = boxOf(shapeAt(project, clip, shape, clipTime(clip)));
  const follow = linkTo(clip, now, subject);
  updateColorLayer(clipId, layerId, ({ mask }) => Object.assign(mask.shape, now, { follow }));
  return null;
}

/** Stops a shape from following. It stays where it is shown at the playhead. */
export function unfollowShape(clipId: string, layerId: string): void {
  const { project } = get();
  const clip = project.clips[clipId];
  const shape = layerShape(clip, layerId);
  if (!clip || !shape?.follow) return;
  const now = boxOf(shapeAt(project, clip, shape, clipTime(clip)));
  updateColorLayer(clipId, layerId, ({ mask }) => Object.assign(mask.shape, now, { follow: null }));
}

/** Whether the shape grows and shrinks with its subject. At the playhead it keeps its place and size. */
export function setShapeFollowSize(clipId: string, layerId: string, on: boolean): void {
  const { project } = get();
  const clip = project.clips[clipId];
  const shape = layerShape(clip, layerId);
  if (!clip || !shape?.follow) return;
  const now = shapeAt(project, clip, shape, clipTime(clip));
  const subject = subjectNow(clip, shape.follow);
  updateColorLayer(clipId, layerId, ({ mask }) => {
    if (subject) Object.assign(mask.shape, boxOf(now), { x: now.x - (subject.x - 0.5), y: now.y - (subject.y - 0.5) });
    mask.shape.follow = { ...shape.follow!, size: on, ...(subject && { ref: subject.h }) };
  });
}

const PLACE = ['x', 'y', 'w', 'h'] as const;

/** Makes a mask follow its subject. Its keyframes for place and size are removed: the subject moves it now. */
export function followMask(clipId: string, maskId: string, subject: TrackedSubject): NoFootage | null {
  const { project } = get();
  const clip = project.clips[clipId];
  const mask = clip?.masks?.find(({ id }) => id === maskId);
  if (!clip || !hasFootage(clip) || !mask) return 'no-footage';
  const now = boxOf(maskAt(project, clip, mask, clipTime(clip)));
  const follow = linkTo(clip, now, subject);
  editClip(clipId, (draft) => {
    for (const prop of PLACE) putList(draft, maskPath(maskId, prop), undefined);
    Object.assign(draft.masks!.find(({ id }) => id === maskId)!, now, { follow });
  });
  return null;
}

/** Stops a mask from following. It stays where it is shown at the playhead. */
export function unfollowMask(clipId: string, maskId: string): void {
  const clip = get().project.clips[clipId];
  const follow = clip?.masks?.find(({ id }) => id === maskId)?.follow;
  if (!clip || !follow) return;
  const subject = subjectNow(clip, follow);
  const size = subject ? grown(follow, subject.h) : 1;
  editClip(clipId, (draft) => {
    const mask = draft.masks!.find(({ id }) => id === maskId)!;
    mask.follow = null;
    for (const prop of PLACE) changeValueAndKeys(mask, mask.keys, prop, (value) => value * size);
    if (subject) moveBy(mask, subject.x - 0.5, subject.y - 0.5);
  });
}

function moveBy(holder: Mask | ColorShape, x: number, y: number): void {
  const keys = 'keys' in holder ? holder.keys : undefined;
  changeValueAndKeys(holder, keys, 'x', (value) => value + x);
  changeValueAndKeys(holder, keys, 'y', (value) => value + y);
}

/**
 * Connects a mask or shape to its track: its place becomes an offset from the subject, as that was when it was picked.
 */
export function settleShape(holder: Mask | ColorShape, { x, y, h }: Tracked): void {
  if (!holder.follow) return;
  moveBy(holder, 0.5 - x, 0.5 - y);
  holder.follow = { ...holder.follow, ref: h, pending: false };
}
