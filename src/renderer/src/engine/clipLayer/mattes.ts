/** Finds the matte files that a clip needs. `StillMattes` and `preview/MatteFilms.ts` load them. */

import type { MatteFile } from '#shared/media.ts';
import type { Asset, Clip, Project } from '#shared/project.ts';
import { type CutFix, matteFile, matteId } from '#shared/tracking/mattes.ts';
import { neededMattes } from '#shared/tracking/neededMattes.ts';
import type { Mattes } from '../gl/selection.ts';

export type ClipMatte = {
  name: string;
  /** Texture key. */
  key: string;
  file: MatteFile;
  /** The strokes of the hand correction: the same list until it changes. */
  strokes: readonly CutFix[];
};

const NO_STROKES: readonly CutFix[] = [];

/** Returns the mattes that the clip needs and that are made already. */
export function clipMattes(project: Project, clip: Clip, asset: Asset): ClipMatte[] {
  const cut = clip.cutout && matteId(clip.cutout);
  return neededMattes(clip, project).flatMap((use) => {
    const file = matteFile(asset, use);
    if (!file) return [];
    const name = matteId(use);
    const strokes = (name === cut && clip.cutFix) || NO_STROKES;
    return [{ name, key: `matte:${clip.id}:${file.path}`, file, strokes }];
  });
}

export function matteTextures(mattes: readonly ClipMatte[]): Mattes {
  return Object.fromEntries(mattes.map(({ name, key }) => [name, key]));
}
