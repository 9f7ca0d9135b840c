/** Moving the selected clips by key, a few frames at a time. `keyMoves.ts` does the same for keyframes. */

import type { Project } from '#shared/project.ts';
import { withClipsMoved } from '#shared/timeline/moving.ts';
import { snapIfOnFrame } from '#shared/timeline/tracks.ts';
import { get } from '../core.ts';
import { editFrom, inOneStep } from '../history.ts';
import { selectedClips } from './clips.ts';

/** How the clips were moved by the presses so far, which are one undo step together. */
type MovesSoFar = {
  /** The project before the first press. */
  step: Project;
  seconds: number;
  clips: Project['clips'];
  selection: string[];
};

let movesSoFar: MovesSoFar | null = null;

/**
 * Moves the selected clips by whole frames. Clips in their way are cut, and are whole again once they have been passed,
 * as in a drag.
 */
export function moveSelection(frames: number): void {
  const { project, selection, past } = get();
  const goesOn =
    movesSoFar?.clips === project.clips && movesSoFar.selection === selection && movesSoFar.step === past.at(-1);
  const before = goesOn ? movesSoFar : null;
  const from = before?.step ?? project;
  const movedBefore = before?.seconds ?? 0;
  const moving = selectedClips().map(({ id }) => from.clips[id]!);
  if (!moving.length) return;

  const earliest = Math.min(...moving.map((clip) => clip.start));
  const seconds = Math.max(movedBefore + frames / project.fps, -earliest);
  if (seconds === movedBefore) return;
  const placed = moving.map((clip) => ({ ...clip, start: snapIfOnFrame(clip.start + seconds, project.fps) }));
  const step = inOneStep(() => editFrom(from, withClipsMoved(from, placed)), before?.step);
  movesSoFar = step && { step, seconds, clips: get().project.clips, selection };
}
