/** Moving keyframes in time, by dragging and by key. `nudging.ts` does the same for clips. */

import { type Keyframe, withKey } from '#shared/motion/keyframes.ts';
import { listOf, putList } from '#shared/motion/keyPaths.ts';
import { secondAt, timeOfSecond } from '#shared/motion/ramp.ts';
import type { Clip, Project } from '#shared/project.ts';
import { get, set } from '../core.ts';
import type { KeyRef } from '../fields/keys.ts';
import { inOneStep } from '../history.ts';
import { editWhole } from './clips.ts';
import { pickedIn, selectKeys } from './keys.ts';
import { moveSelection } from './nudging.ts';

/**
 * A keyframe is named by its time, so a move renames it. For each list of names, this has the names of the same
 * keyframes on the other records of their clip, from before the move and after it: undo and redo bring those back.
 */
const names = new WeakMap<KeyRef[], WeakMap<Clip, KeyRef[]>>();

/**
 * Called when a clip has changed, for example by undo: moved keyframes stay picked, and those that are gone are
 * deselected.
 */
export function keepKeysPicked(clip: Clip): void {
  const { keySel, project } = get();
  if (keySel?.clipId !== clip.id) return;
  const keys = names.get(keySel.keys)?.get(clip) ?? keySel.keys;
  if (!pickedIn(clip, keys, project.fps).size) set({ keySel: null });
  else if (keys !== keySel.keys) set({ keySel: { clipId: clip.id, keys } });
}

/**
 * How far keyframes can go back, in seconds. All of them stop when the first one reaches the start, and so keep their
 * distances.
 */
function roomBefore(clip: Clip, refs: KeyRef[]): number {
  return Math.min(...refs.map(({ t }) => timeOfSecond(clip, t)).filter((t) => t >= 0));
}

/**
 * Moves keyframes in time. `from` is the clip as it was when the drag began, and `dt` the timeline seconds since:
 * keyframes that others have landed on come back when the drag goes on. Returns the keyframes' new names.
 */
export function moveKeysFrom(from: Clip, refs: KeyRef[], dt: number): KeyRef[] {
  const { fps } = get().project;
  const by = Math.max(dt, -roomBefore(from, refs));
  const land = (key: Keyframe): Keyframe => {
    const frame = Math.round((timeOfSecond(from, key.t) + by) * fps);
    return { ...key, t: secondAt(from, frame / fps) };
  };
  const moved: KeyRef[] = [];
  editWhole(from.id, (clip) => {
    for (const [path, indices] of pickedIn(from, refs, fps)) {
      const list = listOf(from, path) ?? [];
      const going = [...new Set(indices)].sort((a, b) => a - b);
      const landed = going.map((index) => land(list[index]!));
      const staying = [...list];
      for (const index of going.toReversed()) staying.splice(index, 1);
      const next = landed.reduce((keys, key) => withKey(keys, key, fps), staying);
      putList(clip, path, next);
      // If a clip runs fast, two keyframes can land on one frame.
      moved.push(...landed.filter((key) => next.includes(key)).map(({ t }) => ({ prop: path, t })));
    }
  });
  const known = names.get(refs) ?? new WeakMap([[from, refs]]);
  const clip = get().project.clips[from.id];
  if (clip) known.set(clip, moved);
  names.set(refs, known).set(moved, known);
  return moved;
}

/** How picked keyframes were moved by the presses so far, which are one undo step together. */
type KeyMovesSoFar = {
  /** The clip before the first press, and the keyframes' names there. */
  from: Clip;
  refs: KeyRef[];
  seconds: number;
  step: Project;
  /** The clip after the last press. */
  clip: Clip | undefined;
  keys: KeyRef[];
};

let movesSoFar: KeyMovesSoFar | null = null;

function nudgeKeys(clip: Clip, keys: KeyRef[], frames: number): void {
  const { fps } = get().project;
  const before = movesSoFar?.clip === clip && movesSoFar.keys === keys ? movesSoFar : null;
  const { from, refs } = before ?? { from: clip, refs: keys };
  const seconds = Math.max((before?.seconds ?? 0) + frames / fps, -roomBefore(from, refs));
  const step = inOneStep(() => selectKeys(clip.id, moveKeysFrom(from, refs, seconds)), before?.step);
  const { project, keySel } = get();
  movesSoFar = step && { from, refs, seconds, step, clip: project.clips[clip.id], keys: keySel?.keys ?? [] };
}

/** Moves the picked keyframes, or else the selected clips. */
export function moveSmart(frames: number): void {
  const { keySel, project } = get();
  const clip = keySel?.keys.length ? project.clips[keySel.clipId] : undefined;
  if (clip && keySel) nudgeKeys(clip, keySel.keys, frames);
  else moveSelection(frames);
}
