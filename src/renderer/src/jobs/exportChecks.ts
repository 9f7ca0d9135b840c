/**
 * What has to be ready before a film can be made: files, cut-outs, tracks and clean sound. Only what the film shows or
 * plays is checked.
 */

import { type ExportProblem, failed } from '#shared/exportFailure.ts';
import { filesOf, heardCell } from '#shared/layers/cards.ts';
import { audibleClips, listClips } from '#shared/motion/clipTime.ts';
import type { Asset, Clip, Project } from '#shared/project.ts';
import type { CleanedSounds } from '#shared/sound/audioList.ts';
import { cleanActive } from '#shared/sound/clean.ts';
import { lineName } from '#shared/text/lines.ts';
import { flatten, owners } from '#shared/timeline/nest.ts';
import { clipEnd, type Span } from '#shared/timeline/tracks.ts';
import { matteId } from '#shared/tracking/mattes.ts';
import { matteCovers, neededMattes } from '#shared/tracking/neededMattes.ts';
import { type NeededTrack, neededTracks, trackCovers, trackJobKey } from '#shared/tracking/neededTracks.ts';
import { cleanProgress, ensureClean, onCleanProgress } from '#window/engine/loaded/cleanedSound.ts';
import { loadTrack } from '#window/engine/loaded/tracks.ts';
import { api } from '#window/state/api.ts';
import { get } from '#window/state/core.ts';
import { hasLinkEnded } from '#window/state/media/cloud.ts';
import { isWaitingFor } from './tracking/follow.ts';

/** What a film shows and plays, and the media items that it uses. */
type Content = { project: Project; seen: Clip[]; heard: Clip[]; assets: Asset[] };

const ALL: Span = { start: Number.NEGATIVE_INFINITY, end: Number.POSITIVE_INFINITY };

/** The content of a flattened project between two timeline seconds. */
function contentOf(project: Project, { start, end }: Span): Content {
  const tracks = new Map(project.tracks.map((track) => [track.id, track]));
  const audible = new Set(audibleClips(project));
  const isOn = (clip: Clip) =>
    clip.start < end && clipEnd(clip) > start && [clip, ...owners(project, clip)].every(({ disabled }) => !disabled);
  const isSeen = (clip: Clip) =>
    clip.kind !== 'audio' && [clip, ...owners(project, clip)].every(({ trackId }) => !tracks.get(trackId)?.hidden);
  const isHeard = (clip: Clip) =>
    (audible.has(clip) || !!heardCell(project, clip)) &&
    owners(project, clip).every((nest) => !nest.muted && !tracks.get(nest.trackId)?.muted);

  const on = listClips(project.clips).filter(isOn);
  const seen = on.filter(isSeen);
  const heard = on.filter(isHeard);
  const uses = [...seen, ...heard].flatMap((clip) => filesOf(clip, project.assets));
  return { project, seen, heard, assets: [...new Set(uses.map(({ asset }) => asset))] };
}

type Check = {
  error: ExportProblem;
  /** The names of what isn't ready. Files that are known to be missing don't hold up the film. */
  lacking: (content: Content) => string[] | Promise<string[]>;
};

/** They run in this order; the first one that finds something is reported. */
const CHECKS: readonly Check[] = [
  // First, since waiting doesn't help here.
  { error: 'link-ended', lacking: ({ assets }) => assets.flatMap((one) => (hasLinkEnded(one) ? one.name : [])) },
  {
    error: 'cloud-not-ready',
    lacking: ({ assets }) => assets.flatMap(({ missing, cloud, name }) => (!missing && cloud?.pending ? name : [])),
  },
  { error: 'file-gone', lacking: goneFiles },
  { error: 'matte-not-ready', lacking: clipsWithoutMatte },
  { error: 'track-not-ready', lacking: clipsWithoutTrack },
];

/** Throws an export error when a flattened project, or a part of it, isn't ready. */
export async function expectReady(project: Project, part = ALL): Promise<void> {
  const content = contentOf(project, part);
  for (const { error, lacking } of CHECKS) {
    const names = await lacking(content);
    if (names.length > 0) throw failed(error, { names: [...new Set(names)] });
  }
}

/** The names of missing files, which a film of the project, or of a part of it, is made without. */
export function missingFiles(project: Project, part: Span | null): string[] {
  return contentOf(flatten(project), part ?? ALL).assets.flatMap(({ missing, name }) => (missing ? name : []));
}

/** The name of a clip in a message; a title is named by its words. */
function nameInReport({ name, text }: Clip): string {
  return lineName(text?.content ?? '') || name;
}

/** The names of the clips whose cut-out or tracking isn't finished at a moment. */
export async function unfinishedAt(project: Project, t: number): Promise<string[]> {
  const content = contentOf(flatten(project), { start: t, end: t + 0.5 / project.fps });
  return [...new Set([...clipsWithoutMatte(content), ...(await clipsWithoutTrack(content))])];
}

async function goneFiles({ assets }: Content): Promise<string[]> {
  const known = assets.filter(({ missing }) => !missing);
  const areThere = await Promise.all(known.map(({ path }) => api.fileExists(path)));
  return known.filter((_, i) => !areThere[i]).map(({ name }) => name);
}

function clipsWithoutMatte({ project, seen }: Content): string[] {
  return seen.flatMap((clip) => {
    const asset = project.assets[clip.assetId ?? ''];
    if (!asset || asset.missing) return [];
    return neededMattes(clip, project).every((use) => matteCovers(asset, matteId(use), clip)) ? [] : nameInReport(clip);
  });
}

async function clipsWithoutTrack({ project, seen }: Content): Promise<string[]> {
  const areTracked = await Promise.all(seen.map((clip) => isTracked(clip, project)));
  return seen.filter((_, i) => !areTracked[i]).map(nameInReport);
}

/** These errors are final answers: the clip stays where it is, in the film as in the viewer. */
const KNOWN_ANSWERS = ['no-face', 'no-motion'];

function isAnswered({ assetId, track }: NeededTrack): boolean {
  return KNOWN_ANSWERS.includes(get().trackJobs[trackJobKey(assetId, track)]?.error ?? '');
}

async function isTracked(clip: Clip, project: Project): Promise<boolean> {
  const needs = neededTracks(project, [clip]).flatMap((need) => {
    const asset = project.assets[need.assetId];
    return asset && !asset.missing && !isAnswered(need) ? { asset, need } : [];
  });
  if (needs.some(({ need }) => isWaitingFor(clip, need.track))) return false;
  const tracks = needs.map(({ asset, need }) => trackCovers(asset, need) && loadTrack(asset.tracks![need.track]!.path));
  return (await Promise.all(tracks)).every(Boolean);
}

/**
 * Cleans the sound of every clip that asks for it, in a flattened project or a part of it. Meanwhile `hear` receives
 * the progress of the slowest one, 0 to 1.
 */
export async function cleanSounds(
  project: Project,
  part = ALL,
  hear: (done: number) => void = () => {},
): Promise<CleanedSounds> {
  const wanted = contentOf(project, part).heard.flatMap((clip) => {
    const asset = project.assets[clip.assetId ?? ''];
    const { clean } = clip;
    return asset && !asset.missing && clean && cleanActive(clean) ? { clip, asset, clean } : [];
  });
  const tell = () => {
    const making = wanted.flatMap(({ asset, clean }) => cleanProgress(asset, clean) ?? []);
    if (making.length) hear(Math.min(...making));
  };
  tell();
  const end = onCleanProgress(tell);
  try {
    const cleaned = wanted.map(async ({ clip, asset, clean }) => {
      const path = await ensureClean(asset, clean);
      if (path === null) throw failed('clean-failed', { names: [clip.name] });
      return [clip.id, path] as const;
    });
    return new Map(await Promise.all(cleaned));
  } finally {
    end();
  }
}
