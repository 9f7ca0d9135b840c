/** Working with single clips by key: picking the one at the playhead, and moving what is picked by frames. */

import { isActive } from '#shared/motion/clipTime.ts';
import type { Clip, Project } from '#shared/project.ts';
import { withClipsMoved } from '#shared/timeline/moving.ts';
import { snapIfOnFrame } from '#shared/timeline/tracks.ts';
import { get } from '../core.ts';
import { editFrom, inOneStep } from '../history.ts';
import { selectedClips } from './clips.ts';
import { pickedClip, selectWhole } from './selection.ts';

/** The clips at the playhead: what is seen before what is heard, and the front one first. */
export function clipsAtPlayhead(): Clip[] {
  const { project, playhead } = get();
  const here = Object.values(project.clips).filter((clip) => isActive(clip, playhead));
  return project.tracks
    .flatMap(({ id }) => here.filter((clip) => clip.trackId === id))
    .sort((a, b) => Number(a.kind === 'audio') - Number(b.kind === 'audio'));
}

/** Selects the front clip at the playhead; the next one behind it, when it is selected already. */
export function selectAtPlayhead(): void {
  const clips = clipsAtPlayhead();
  const picked = pickedClip()?.id;
  const next = clips[(clips.findIndex(({ id }) => id === picked) + 1) % clips.length];
  if (next) selectWhole(next.id);
}

/** How clips have been moved so far: one undo step, however often the key was pressed. */
type Way = {
  /** The project before the first movement. */
  step: Project;
  seconds: number;
  clips: Project['clips'];
  selection: string[];
};

let way: Way | null = null;

/**
 * Moves the selected clips by whole frames. What lies there makes way, and is whole again once they have passed it, as
 * in a drag.
 */
export function moveSelection(frames: number): void {
  const { project, selection, past } = get();
  const goesOn = way?.clips === project.clips && way.selection === selection && way.step === past.at(-1);
  const before = goesOn ? way : null;
  const from = before?.step ?? project;
  const come = before?.seconds ?? 0;
  const moving = selectedClips().map(({ id }) => from.clips[id]!);
  if (!moving.length) return;

  const earliest = Math.min(...moving.map((clip) => clip.start));
  const seconds = Math.max(come + frames / project.fps, -earliest);
  if (seconds === come) return;
  const placed = moving.map((clip) => ({ ...clip, start: snapIfOnFrame(clip.start + seconds, project.fps) }));
  const step = inOneStep(() => editFrom(from, withClipsMoved(from, placed)), before?.step);
  way = step && { step, seconds, clips: get().project.clips, selection };
}
