/** Which mattes a clip can't be shown without, and whether its media item has them. */

import type { ColorLayer } from '../color/grade.ts';
import { sourceChain } from '../color/nodes.ts';
import { needsPerson } from '../layers/person.ts';
import type { MatteFile } from '../media.ts';
import type { Asset, Clip, Project } from '../project.ts';
import { type MatteUse, matteId, PERSON_USE } from './mattes.ts';

type Lanes = Pick<Project, 'clips' | 'tracks'>;

/** The mattes of a clip, each once: for its cut-out or its people, then for the selections of its colour nodes. */
export function neededMattes(clip: Clip, project: Lanes): MatteUse[] {
  const { color } = clip;
  const layers = color?.enabled === false ? [] : (color?.layers ?? []);
  // A node that is switched off still lends its selection.
  const working = layers.filter((layer) => layer.enabled).flatMap((layer) => [layer, ...sourceChain(layers, layer)]);
  return mattesWith(clip, project, working);
}

const NONE: Project['tracks'] = [];

/**
 * The same with those of colours that are switched off and of layers on hidden tracks: switching them off for a moment, to
 * compare, mustn't stop the work on a matte.
 */
export function mattesToMake(clip: Clip, { clips }: Pick<Project, 'clips'>): MatteUse[] {
  return mattesWith(clip, { clips, tracks: NONE }, clip.color?.layers ?? []);
}

function mattesWith(clip: Clip, project: Lanes, layers: readonly ColorLayer[]): MatteUse[] {
  const { assetId, cutout } = clip;
  if (!assetId) return [];
  const uses: MatteUse[] = [];
  if (cutout) uses.push(cutout);
  else if (needsPerson(project, clip)) uses.push(PERSON_USE);
  for (const { mask } of layers) if (mask.matte) uses.push(mask.matte);
  return [...new Map(uses.map((use) => [matteId(use), use])).values()];
}

/** Seconds that a matte or track may lack at the two ends of what a clip shows. */
const LATE = 0.05;
const SHORT = 0.1;

/** Whether a span of a file holds all of it that a clip shows. */
export function coversClip(
  { start, end }: { start: number; end: number },
  { duration }: Asset,
  { offset, duration: length, speed }: Clip,
): boolean {
  return start <= Math.max(0, offset) + LATE && end >= Math.min(duration, offset + length * speed) - SHORT;
}

/**
 * The second of a matte's film that belongs to a footage second; null where it has none. What a matte may lack at its
 * ends is shown with its first and last picture.
 */
export function matteSecond({ start, end }: MatteFile, second: number): number | null {
  return second < start - LATE || second > end + SHORT ? null : Math.max(0, second - start);
}

export function matteCovers(asset: Asset, name: string, clip: Clip): boolean {
  const matte = asset.mattes?.[name];
  if (!matte || asset.kind === 'image') return !!matte;
  return coversClip(matte, asset, clip);
}
