/**
 * A new title or graphic is selected on its own first frame, where its entrance animation would hide it. So the viewer
 * draws it there as it looks after its entrance.
 */

import { wholeOf } from '#shared/layers/whole.ts';
import type { Clip, Project } from '#shared/project.ts';
import { shownWords } from '#shared/text/lines.ts';
import { pickedClip } from '#window/state/store.ts';
import type { ViewerState } from './viewerState.ts';

/** Returns the selected clip without its entrance. Returns null when every clip is drawn as it is at `t`. */
export function clipPastEntrance(
  { playing, selection }: Pick<ViewerState, 'playing' | 'selection'>,
  project: Pick<Project, 'clips' | 'sequences' | 'fps'>,
  t: number,
): Clip | null {
  const clip = playing ? null : pickedClip({ selection, project });
  if (!clip || Math.abs(t - clip.start) >= 0.5 / project.fps || !(clip.kind === 'text' || clip.frame)) return null;
  // It was cut here: its entrance is in the part before.
  if (wholeOf(project, clip).start < clip.start) return null;
  return { ...clip, anim: undefined, frame: clip.frame && { ...clip.frame, enter: 'none' } };
}

/** Returns a timeline second at which the entrance of a clip is over. `whole` is the clip without its cuts. */
export function timePastEntrance(whole: Clip): number {
  const { start, duration, offset, ui, ring } = whole;
  // A ring has no entrance, and its words should stand where its settings put them.
  if (ring) return start;
  const [firstWord] = shownWords(whole);
  if (firstWord) return start + firstWord.start - offset;
  // Counters need longer until they show their number.
  return start + (ui ? 0.78 : 0.5) * duration;
}
