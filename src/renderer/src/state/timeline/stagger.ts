/** Starting clips one after another at a fixed step: the clips themselves, or only their motion. */

import { create } from 'zustand';
import { KEY_PROPS, type Keyframe, type KeyProp, withKey } from '#shared/motion/keyframes.ts';
import { putList } from '#shared/motion/keyPaths.ts';
import { secondAt, timeOfSecond } from '#shared/motion/ramp.ts';
import { snapToFrame } from '#shared/numbers.ts';
import type { Clip } from '#shared/project.ts';
import { shuffled } from '#shared/random.ts';
import { cutSpans, mergeSpans } from '#shared/timeline/cutting.ts';
import { changeClips } from '#shared/timeline/ripple.ts';
import { followsTalk } from '#shared/timeline/talk/talk.ts';
import { cleanupTracks, clipEnd, lockedTracks, spanOf, TOUCH } from '#shared/timeline/tracks.ts';
import { get } from '../core.ts';
import { edit } from '../history.ts';
import { editEach } from './clips.ts';

/** Whether the dialog for it is open. */
export const useStagger = create<{ open: boolean }>()(() => ({ open: false }));

export function openStagger(): void {
  useStagger.setState({ open: true });
}

export function closeStagger(): void {
  useStagger.setState({ open: false });
}

export const STAGGER_ORDERS = ['top', 'bottom', 'time', 'random'] as const;
export type StaggerOrder = (typeof STAGGER_ORDERS)[number];

export type StaggerOptions = {
  /** Seconds between one clip and the next. */
  step: number;
  order: StaggerOrder;
  what: 'clips' | 'keys';
  /** With "keys": the others first get the first clip's motion, each in its own place and size. */
  copyFirst?: boolean;
  /** The same seed gives the same random order. */
  seed?: number;
};

export type StaggerResult = { ok: true; count: number } | { ok: false; reason: 'few' | 'sameTrack' | 'noKeys' };

/** The clips in the order in which they are to start. Detached sounds follow their videos. */
export function staggerOrder(ids: readonly string[], order: StaggerOrder, seed = 1): Clip[] {
  const { clips, tracks } = get().project;
  const row = ({ trackId }: Clip) =>
    Math.max(
      0,
      tracks.findIndex(({ id }) => id === trackId),
    );
  const listed = ids.flatMap((id) => clips[id] ?? []).filter(({ linkedTo }) => !linkedTo || !ids.includes(linkedTo));
  if (order === 'time') return listed.sort((a, b) => a.start - b.start || row(a) - row(b));
  const down = listed.sort((a, b) => row(a) - row(b) || a.start - b.start);
  if (order === 'random') return shuffled(down, seed);
  return order === 'bottom' ? down.reverse() : down;
}

/** A keyframe with its moment, in seconds from its clip's start. */
type Moment = Keyframe & { at: number };

function momentsOf(clip: Clip, keys: readonly Keyframe[]): Moment[] {
  return keys.map((key) => ({ ...key, at: timeOfSecond(clip, key.t) - clip.start }));
}

/** The motion keyframes of a clip. */
export type MotionPattern = Partial<Record<KeyProp, Moment[]>>;

export function motionOf(clip: Clip): MotionPattern {
  const pattern: MotionPattern = {};
  for (const prop of KEY_PROPS) {
    const list = clip.keys?.[prop];
    if (list?.length) pattern[prop] = momentsOf(clip, list);
  }
  return pattern;
}

/** Moves each clip to its new start. Clips in the way are cut, and sounds move with their clips. */
function moveClips(moved: readonly Clip[]): StaggerResult {
  const overlap = moved.some((a, i) =>
    moved.slice(i + 1).some((b) => {
      const shared = Math.min(clipEnd(a), clipEnd(b)) - Math.max(a.start, b.start);
      return a.trackId === b.trackId && shared > TOUCH;
    }),
  );
  if (overlap) return { ok: false, reason: 'sameTrack' };
  const moving = new Set(moved.map(({ id }) => id));
  const taken = (other: Clip) => {
    const { id, trackId, linkedTo = '' } = other;
    if (moving.has(id) || moving.has(linkedTo) || followsTalk(other)) return [];
    const here = moved.filter((clip) => clip.trackId === trackId);
    return mergeSpans(here.map(spanOf));
  };
  edit((draft) => {
    cutSpans(draft, taken);
    changeClips(draft, new Map(moved.map(({ id, start }) => [id, { ...draft.clips[id]!, start }])));
    cleanupTracks(draft);
  });
  return { ok: true, count: moved.length };
}

/** Keyframes of a clip at these moments. Of those on one frame, the last counts. */
function keyframesAt(clip: Clip, keys: readonly Moment[], fps: number): Keyframe[] {
  return keys.reduce<Keyframe[]>(
    (list, { at, ...key }) => withKey(list, { ...key, t: secondAt(clip, clip.start + at) }, fps),
    [],
  );
}

/** The first clip's keyframes for another clip, whose motion ends at its own place, and by its own end. */
function copiedMotion({ transform, duration }: Clip, prop: KeyProp, keys: readonly Moment[], delay: number): Moment[] {
  const rest = keys.at(-1)!.v;
  const own = transform[prop] ?? rest;
  const isShare = prop === 'scale' || prop === 'scaleW' || prop === 'opacity';
  const value = (v: number) => (!isShare ? own + v - rest : Math.abs(rest) > 1e-9 ? (own * v) / rest : v);
  return keys.map((key) => ({ ...key, at: Math.min(key.at + delay, duration), v: value(key.v) }));
}

/**
 * The keyframes of a clip after a delay. They stay within the clip, except those that a cut has left beyond its end.
 */
function delayedMotion(clip: Clip, keys: readonly Keyframe[], delay: number): Moment[] {
  return momentsOf(clip, keys).map((key) => ({
    ...key,
    at: Math.min(key.at + delay, Math.max(key.at, clip.duration)),
  }));
}

function delayKeys(clips: Clip[], step: number, copyFirst: boolean): StaggerResult {
  const { fps } = get().project;
  const pattern = motionOf(clips[0]!);
  const isKeyed = ({ keys = {} }: Clip) => Object.keys(keys).some((path) => path !== 'volume');
  if (copyFirst ? !Object.keys(pattern).length : !clips.some(isKeyed)) return { ok: false, reason: 'noKeys' };
  const delays = new Map(clips.map(({ id }, k) => [id, k * step]));
  editEach(clips.slice(1), (clip) => {
    const delay = delays.get(clip.id)!;
    if (copyFirst) {
      for (const prop of KEY_PROPS) {
        const keys = pattern[prop];
        if (keys) putList(clip, prop, keyframesAt(clip, copiedMotion(clip, prop, keys, delay), fps));
      }
      return;
    }
    for (const [path, keys] of Object.entries(clip.keys ?? {}))
      if (path !== 'volume') putList(clip, path, keyframesAt(clip, delayedMotion(clip, keys, delay), fps));
  });
  return { ok: true, count: clips.length };
}

/** Starts clips one after another, as one undo step; those on locked tracks stay. Nothing changes when it fails. */
export function staggerClips(
  ids: readonly string[],
  { step, order, what, copyFirst = false, seed }: StaggerOptions,
): StaggerResult {
  const { project } = get();
  const locked = lockedTracks(project);
  const free = ids.filter((id) => !locked.has(project.clips[id]?.trackId ?? ''));
  const clips = staggerOrder(free, order, seed);
  if (clips.length < 2) return { ok: false, reason: 'few' };
  const delay = Math.max(0, step);
  if (what === 'keys') return delayKeys(clips, delay, copyFirst);
  const from = Math.min(...clips.map(({ start }) => start));
  return moveClips(clips.map((clip, k) => ({ ...clip, start: snapToFrame(from + k * delay, project.fps) })));
}
