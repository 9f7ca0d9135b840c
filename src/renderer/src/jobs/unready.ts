/** What has to be there before a film can be made: none is made without it. */

import { type ExportProblem, failed } from '#shared/exportFailure.ts';
import { audibleClips, listClips } from '#shared/motion/clipTime.ts';
import { flatten, owners } from '#shared/nest.ts';
import type { Asset, Clip, Project } from '#shared/project.ts';
import type { CleanedSounds } from '#shared/sound/audioList.ts';
import { cleanActive } from '#shared/sound/clean.ts';
import { matteId } from '#shared/tracking/mattes.ts';
import { matteCovers, neededMattes } from '#shared/tracking/neededMattes.ts';
import { api } from '#window/state/api.ts';

type Use = { clip: Clip; asset: Asset };

type Check = {
  error: ExportProblem;
  /** The names of what isn't there. */
  lacking: (uses: Use[], project: Project) => string[] | Promise<string[]>;
};

/** In this order; the first that finds something is told. */
const CHECKS: readonly Check[] = [
  {
    error: 'cloud-not-ready',
    lacking: (uses) => uses.filter(({ asset }) => asset.cloud?.pending).map(({ asset }) => asset.name),
  },
  { error: 'file-gone', lacking: goneFiles },
  {
    error: 'matte-not-ready',
    lacking: (uses, project) => uses.filter((use) => lacksMatte(use, project)).map(({ clip }) => clip.name),
  },
];

/** Ends the export of a flattened project that isn't ready. */
export async function expectReady(project: Project): Promise<void> {
  const uses = usesIn(project).filter(({ asset }) => !asset.missing);
  for (const { error, lacking } of CHECKS) {
    const names = await lacking(uses, project);
    if (names.length > 0) throw failed(error, { names: [...new Set(names)] });
  }
}

/** The names of the files that were missing when the project was opened, and that its film will lack. */
export function missingFiles(project: Project): string[] {
  const missing = usesIn(flatten(project)).filter(({ asset }) => asset.missing);
  return [...new Set(missing.map(({ asset }) => asset.name))];
}

/** The clips of a flattened project that have a media item, without those that are switched off. */
function usesIn(project: Project): Use[] {
  return listClips(project.clips).flatMap((clip) => {
    const asset = project.assets[clip.assetId ?? ''];
    return asset && isOn(project, clip) ? [{ clip, asset }] : [];
  });
}

function isOn(project: Project, clip: Clip): boolean {
  return [clip, ...owners(project, clip)].every(({ disabled }) => !disabled);
}

async function goneFiles(uses: Use[]): Promise<string[]> {
  const assets = [...new Set(uses.map(({ asset }) => asset))];
  const areThere = await Promise.all(assets.map(({ path }) => api.fileExists(path)));
  return assets.filter((_, i) => !areThere[i]).map(({ name }) => name);
}

function lacksMatte({ clip, asset }: Use, project: Project): boolean {
  return neededMattes(clip, project).some((use) => !matteCovers(asset, matteId(use), clip));
}

/** Has the sound of every clip cleaned that asks for it. */
export async function cleanSounds(project: Project): Promise<CleanedSounds> {
  const cleaned = new Map<string, string>();
  for (const clip of audibleClips(project)) {
    const asset = project.assets[clip.assetId ?? ''];
    if (!asset || !clip.clean || !cleanActive(clip.clean) || !isOn(project, clip)) continue;
    const path = await api.makeClean(asset, clip.clean).catch(() => null);
    if (path === null) throw failed('clean-failed', { names: [clip.name] });
    cleaned.set(clip.id, path);
  }
  return cleaned;
}
