/**
 * Selecting one thing: a clip, or a layer with all parts that cuts have left of it, which is one thing to whoever sees
 * the film. `select` in `../view.ts` selects any clips.
 */

import { partsEditedTogether } from '#shared/layers/whole.ts';
import { isActive } from '#shared/motion/clipTime.ts';
import type { Clip, Project } from '#shared/project.ts';
import { get } from '../core.ts';
import { select, toggleSelect } from '../view.ts';

function wholeOfPart(id: string): string[] {
  const { project } = get();
  const clip = project.clips[id];
  return clip ? partsEditedTogether(project, clip).map((part) => part.id) : [id];
}

/** Selects a clip, and the parts that are edited together with it. The clip comes first. */
export function selectWhole(id: string): void {
  select([id, ...wholeOfPart(id).filter((other) => other !== id)]);
}

/** Adds a clip and those parts to the selection, or removes them from it. */
export function toggleWhole(id: string): void {
  const { selection } = get();
  for (const part of wholeOfPart(id)) if (selection.includes(part) === selection.includes(id)) toggleSelect(part);
}

type Picked = { selection: readonly string[]; project: Pick<Project, 'clips' | 'sequences'> };

/** The one thing that is selected, as the clip that was pressed; undefined when several things are. */
export function pickedClip({ selection, project }: Picked = get()): Clip | undefined {
  const clip = project.clips[selection[0] ?? ''];
  if (!clip || selection.length === 1) return clip;
  const parts = clip.stay ? partsEditedTogether(project, clip) : [];
  return parts.length === selection.length && parts.every(({ id }) => selection.includes(id)) ? clip : undefined;
}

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
