/** What has only just been added stands on its first frame, where most of it is still to come in. */

import { wholeOf } from '#shared/layers/whole.ts';
import type { Clip, Project } from '#shared/project.ts';
import { shownWords } from '#shared/text/lines.ts';
import { pickedClip } from '#window/state/store.ts';
import type { ViewerState } from './viewerState.ts';

/**
 * The one selected clip as the viewer has it on its first frame: a title, a graphic or a framed picture is there
 * already, or there would be nothing to see of it. Null where every clip is shown as it is.
 */
export function clipPastEntrance(
  { playing, selection }: Pick<ViewerState, 'playing' | 'selection'>,
  project: Pick<Project, 'clips' | 'sequences' | 'fps'>,
  t: number,
): Clip | null {
  const clip = playing ? null : pickedClip({ selection, project });
  if (!clip || Math.abs(t - clip.start) >= 0.5 / project.fps || !(clip.kind === 'text' || clip.frame)) return null;
  // It goes on over a cut, and is there.
  if (wholeOf(project, clip).start < clip.start) return null;
  return { ...clip, anim: undefined, frame: clip.frame && { ...clip.frame, enter: 'none' } };
}

/** The timeline second from which the viewer has what moves by itself, as the whole that a cut clip belongs to. */
export function timePastEntrance(whole: Clip): number {
  const { start, duration, offset, ui, ring } = whole;
  // A ring is whole from the start, and it is set how its words begin.
  if (ring) return start;
  const [firstWord] = shownWords(whole);
  if (firstWord) return start + firstWord.start - offset;
  // Only then has a piece counted up to its number.
  return start + (ui ? 0.78 : 0.5) * duration;
}
