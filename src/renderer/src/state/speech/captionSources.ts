/** Which files are heard on the timeline, and so can hold the film's talk. */

import { listClips, playsSound } from '#shared/motion/clipTime.ts';
import { type Asset, type Clip, isHere, type Project, type Sequence } from '#shared/project.ts';

export type CaptionSource = {
  asset: Asset;
  /** The clips that play its sound. */
  clips: Clip[];
  /** How long they are together. */
  seconds: number;
};

/** The files that are heard on the timeline, the longest first. */
export function captionSources({
  assets,
  clips,
  tracks,
}: Pick<Project, 'assets' | 'clips' | 'tracks'>): CaptionSource[] {
  const silent = new Set(tracks.filter(({ muted }) => muted).map(({ id }) => id));
  const sources = new Map<string, CaptionSource>();
  for (const clip of listClips(clips)) {
    const { nest, disabled, muted, trackId, duration } = clip;
    if (!playsSound(clip) || nest || disabled || muted || silent.has(trackId)) continue;
    const asset = assets[clip.assetId ?? ''];
    if (!isHere(asset) || !asset.hasAudio) continue;
    const source = sources.get(asset.id) ?? { asset, clips: [], seconds: 0 };
    source.clips.push(clip);
    source.seconds += duration;
    sources.set(asset.id, source);
  }
  return [...sources.values()].sort((a, b) => b.seconds - a.seconds);
}

/** A nested sequence in which something is heard: the user has to open it to work with its talk. */
export function talkingNest(project: Project, around: readonly string[] = []): Sequence | undefined {
  const { assets, sequences, tracks } = project;
  const silent = new Set(tracks.filter(({ muted }) => muted).map(({ id }) => id));
  for (const { nest, disabled, muted, trackId } of listClips(project.clips)) {
    const inner = sequences[nest?.seqId ?? ''];
    if (!inner || disabled || muted || silent.has(trackId) || around.includes(inner.id)) continue;
    if (captionSources({ ...inner, assets }).length) return inner;
    const deeper = talkingNest({ ...project, ...inner, id: project.id, name: project.name }, [...around, inner.id]);
    if (deeper) return deeper;
  }
  return undefined;
}

/** The ids of the files that hold the talk as long as nothing is known of them: the videos, as music rarely talks. */
export function likelyTalks(sources: readonly CaptionSource[]): string[] {
  const videos = sources.filter(({ asset }) => asset.kind === 'video');
  return (videos.length ? videos : sources).map(({ asset }) => asset.id);
}

/** The files to listen to when nobody has said which: those of the picked clips, else the likely ones. */
export function defaultSources(
  { clips }: Pick<Project, 'clips'>,
  selection: readonly string[],
  sources: readonly CaptionSource[],
): string[] {
  const picked = new Set(selection.filter((id) => id in clips));
  const isPicked = ({ id, linkedTo = '' }: Clip) => picked.has(id) || picked.has(linkedTo);
  const ofPicked = sources.filter((source) => source.clips.some(isPicked));
  return ofPicked.length ? ofPicked.map(({ asset }) => asset.id) : likelyTalks(sources);
}

/** The file to listen to next when nobody talks in the `silent` ones: first the usual ones, each in turn. */
export function nextSource(
  film: Pick<Project, 'clips'>,
  sources: readonly CaptionSource[],
  silent: readonly string[],
): CaptionSource | undefined {
  const usual = defaultSources(film, [], sources);
  const others = sources.map(({ asset }) => asset.id).filter((id) => !usual.includes(id));
  const tried = Math.max(...silent.map((id) => usual.indexOf(id)));
  const next = [...usual.slice(tried + 1), ...others, ...usual].find((id) => !silent.includes(id));
  return sources.find(({ asset }) => asset.id === next);
}
