/** Which mattes a clip can't be shown without, and whether its media item has them. */

import { sourceChain } from '../color/nodes.ts';
import { needsPerson } from '../color/occlusion.ts';
import type { Asset, Clip, Project } from '../project.ts';
import { type MatteUse, matteId, PERSON_USE } from './mattes.ts';

/** Each once: for its cut-out or its people, then for the selections of its colour nodes. */
export function neededMattes(clip: Clip, project: Pick<Project, 'clips'>): MatteUse[] {
  const { assetId, cutout, color } = clip;
  if (!assetId) return [];
  const uses: MatteUse[] = [];
  if (cutout) uses.push(cutout);
  else if (needsPerson(project, clip)) uses.push(PERSON_USE);

  const layers = color?.enabled === false ? [] : (color?.layers ?? []);
  // A node that is switched off still lends its selection.
  const working = layers.filter((layer) => layer.enabled).flatMap((layer) => [layer, ...sourceChain(layers, layer)]);
  for (const { mask } of working) if (mask.matte) uses.push(mask.matte);
  return [...new Map(uses.map((use) => [matteId(use), use])).values()];
}

/** Seconds that a matte may lack at the two ends of what a clip shows. */
const LATE = 0.05;
const SHORT = 0.1;

export function matteCovers({ kind, duration, mattes }: Asset, name: string, clip: Clip): boolean {
  const matte = mattes?.[name];
  if (!matte || kind === 'image') return !!matte;
  const end = Math.min(duration, clip.offset + clip.duration * clip.speed);
  return matte.start <= clip.offset + LATE && matte.end >= end - SHORT;
}
