/** What has to be there before a film can be made: none is made without it. */

import { type ExportProblem, failed } from '#shared/exportFailure.ts';
import { type FileUse, filesOf } from '#shared/layers/cards.ts';
import { audibleClips, listClips } from '#shared/motion/clipTime.ts';
import type { Clip, Project } from '#shared/project.ts';
import type { CleanedSounds } from '#shared/sound/audioList.ts';
import { cleanActive } from '#shared/sound/clean.ts';
import { flatten, owners } from '#shared/timeline/nest.ts';
import { matteId } from '#shared/tracking/mattes.ts';
import { matteCovers, neededMattes } from '#shared/tracking/neededMattes.ts';
import { neededTracks, trackCovers } from '#shared/tracking/neededTracks.ts';
import { ensureClean } from '#window/engine/loaded/cleaned.ts';
import { loadTrack } from '#window/engine/loaded/tracks.ts';
import { api } from '#window/state/api.ts';
import { isWaiting } from './follow.ts';

type Check = {
  error: ExportProblem;
  /** The names of what isn't there. */
  lacking: (uses: FileUse[], project: Project) => string[] | Promise<string[]>;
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
  { error: 'track-not-ready', lacking: (_, project) => untracked(project) },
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

/** The files of a flattened project that its clips need, without those that are switched off. */
function usesIn(project: Project): FileUse[] {
  const clips = listClips(project.clips).filter((clip) => isOn(project, clip));
  return clips.flatMap((clip) => filesOf(clip, project.assets));
}

function isOn(project: Project, clip: Clip): boolean {
  return [clip, ...owners(project, clip)].every(({ disabled }) => !disabled);
}

async function goneFiles(uses: FileUse[]): Promise<string[]> {
  const assets = [...new Set(uses.map(({ asset }) => asset))];
  const areThere = await Promise.all(assets.map(({ path }) => api.fileExists(path)));
  return assets.filter((_, i) => !areThere[i]).map(({ name }) => name);
}

function lacksMatte({ clip, asset }: FileUse, project: Project): boolean {
  return neededMattes(clip, project).some((use) => !matteCovers(asset, matteId(use), clip));
}

/** The names of the clips that are tied to what isn't tracked yet. What a missing file would show is left out. */
async function untracked(project: Project): Promise<string[]> {
  const clips = listClips(project.clips).filter((clip) => isOn(project, clip));
  const areTracked = await Promise.all(clips.map((clip) => isTracked(clip, project)));
  return clips.filter((_, i) => !areTracked[i]).map(({ name }) => name);
}

async function isTracked(clip: Clip, project: Project): Promise<boolean> {
  const needs = neededTracks(project, [clip]).flatMap((need) => {
    const asset = project.assets[need.assetId];
    return asset && !asset.missing ? { asset, need } : [];
  });
  if (needs.length > 0 && isWaiting(clip)) return false;
  const tracks = needs.map(({ asset, need }) => trackCovers(asset, need) && loadTrack(asset.tracks![need.track]!.path));
  return (await Promise.all(tracks)).every(Boolean);
}

/** Has the sound of every clip cleaned that asks for it. */
export async function cleanSounds(project: Project): Promise<CleanedSounds> {
  const cleaned = new Map<string, string>();
  for (const clip of audibleClips(project)) {
    const asset = project.assets[clip.assetId ?? ''];
    if (!asset || !clip.clean || !cleanActive(clip.clean) || !isOn(project, clip)) continue;
    const path = await ensureClean(asset, clip.clean);
    if (path === null) throw failed('clean-failed', { names: [clip.name] });
    cleaned.set(clip.id, path);
  }
  return cleaned;
}
