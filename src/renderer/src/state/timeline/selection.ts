/** Picking one thing: a clip, or all that a cut has left of a layer, which is one thing to whoever sees the film. */

import { partsEditedTogether } from '#shared/layers/whole.ts';
import type { Clip, Project } from '#shared/project.ts';
import { get } from '../core.ts';
import { select, toggleSelect } from '../view.ts';

function wholeOfPart(id: string): string[] {
  const { project } = get();
  const clip = project.clips[id];
  return clip ? partsEditedTogether(project, clip).map((part) => part.id) : [id];
}

/** Picks a clip, and the parts that are edited as one with it. It comes first. */
export function selectWhole(id: string): void {
  select([id, ...wholeOfPart(id).filter((other) => other !== id)]);
}

/** Adds them to what is picked, or takes them out of it. */
export function toggleWhole(id: string): void {
  const { selection } = get();
  for (const part of wholeOfPart(id)) if (selection.includes(part) === selection.includes(id)) toggleSelect(part);
}

type Picked = { selection: readonly string[]; project: Pick<Project, 'clips' | 'sequences'> };

/** The one thing that is picked, by the clip that was pressed; none where several are. */
export function pickedClip({ selection, project }: Picked = get()): Clip | undefined {
  const clip = project.clips[selection[0] ?? ''];
  if (!clip || selection.length === 1) return clip;
  const parts = clip.stay ? partsEditedTogether(project, clip) : [];
  return parts.length === selection.length && parts.every(({ id }) => selection.includes(id)) ? clip : undefined;
}
