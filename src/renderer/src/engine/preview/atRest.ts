/** What has only just been added stands on its first frame, where most of it is still to come in. */

import type { Clip, Project } from '#shared/project.ts';
import type { ShownState } from './shown.ts';

/**
 * The one selected clip as the viewer has it on its first frame: a title, a graphic or a framed picture is there
 * already, or there would be nothing to see of it. Null where every clip is shown as it is.
 */
export function atRest(
  { playing, selection }: Pick<ShownState, 'playing' | 'selection'>,
  { clips, fps }: Pick<Project, 'clips' | 'fps'>,
  t: number,
): Clip | null {
  const clip = selection.length === 1 && !playing ? clips[selection[0]!] : null;
  if (!clip || Math.abs(t - clip.start) >= 0.5 / fps || !(clip.kind === 'text' || clip.frame)) return null;
  return { ...clip, anim: undefined, frame: clip.frame && { ...clip.frame, enter: 'none' } };
}
