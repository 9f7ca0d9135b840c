/**
 * What else the film plays during a talk that is to be cut: other people who talk, and clips that have to stay in sync
 * with it.
 */

import { listClips } from '#shared/motion/clipTime.ts';
import type { Asset, Clip, Project } from '#shared/project.ts';
import { buildAudioList } from '#shared/sound/audioList.ts';
import {
  isInSync,
  type OtherSound,
  othersTalking,
  type PlayedSound,
  type TalkSound,
} from '#shared/speech/crosstalk.ts';
import { flatten } from '#shared/timeline/nest.ts';
import { clipEnd, clipOverlaps, lockedTracks, type Span, spanOf } from '#shared/timeline/tracks.ts';
import { loadLevels } from '#window/engine/loaded/levels.ts';
import { isEffect } from '#window/state/sound/sounds.ts';
import { clipsCutAlong } from '#window/state/speech/cleanCut.ts';

export type Beside = {
  /** When others talk, in seconds of the talk's file. */
  others: readonly Span[];
  /** The ids of clips that are in sync with the talk, and wouldn't be if only one of the two were cut. */
  inStep: ReadonlySet<string>;
};

/** What is heard on the other unlocked tracks, in nests and split screens too. Effects and ducked music are no talk. */
function heardBeside(project: Project, talk: readonly Clip[]): Map<Asset, PlayedSound[]> {
  const locked = lockedTracks(project);
  const others = listClips(project.clips).filter(
    (clip) => !talk.includes(clip) && !locked.has(clip.trackId) && !clip.duck,
  );
  const film = flatten({ ...project, clips: Object.fromEntries(others.map((clip) => [clip.id, clip])) });
  const found = new Map<Asset, PlayedSound[]>();
  for (const sound of buildAudioList(film)) {
    const asset = Object.values(project.assets).find(({ path, heard }) => path === sound.path && heard === sound.heard);
    const isBeside = talk.some((part) => clipOverlaps(sound, part.start, clipEnd(part)));
    if (asset && isBeside && !isEffect(asset)) found.set(asset, [...(found.get(asset) ?? []), sound]);
  }
  return found;
}

/** The clips that are cut along with a talk, if all of it is cut. */
export function clipsBeside(project: Project, parts: readonly Clip[]): Clip[] {
  const all = parts.map(spanOf);
  return clipsCutAlong(project, parts[0]!, all);
}

/** Finds those of the clips beside a talk that are in sync with it. */
export async function clipsInStep(project: Project, talk: TalkSound): Promise<Clip[]> {
  const along = clipsBeside(project, talk.parts);
  const files = new Set(along.map(({ assetId, id }) => assetId ?? id));
  const inStep = Array.from(files, async (file) => {
    const clips = along.filter(({ assetId, id }) => (assetId ?? id) === file);
    const asset = project.assets[file];
    return isInSync(talk, clips, asset ? await loadLevels(asset) : null) ? clips : [];
  });
  return (await Promise.all(inStep)).flat();
}

/** Listens to all that the film plays while a talk is heard. */
export async function listenBeside(project: Project, talk: TalkSound): Promise<Beside> {
  const heard = Array.from(heardBeside(project, talk.parts), async ([asset, played]): Promise<OtherSound[]> => {
    const levels = await loadLevels(asset);
    return levels ? [{ played, levels }] : [];
  });
  const inStep = clipsInStep(project, talk);
  return {
    others: othersTalking(talk, (await Promise.all(heard)).flat()),
    inStep: new Set((await inStep).map(({ id }) => id)),
  };
}
