/** Which files are heard on the timeline, and so can hold the film's talk. */

import { listClips } from '#shared/motion/clipTime.ts';
import type { Asset, Clip, Project } from '#shared/project.ts';

export type CaptionSource = {
  asset: Asset;
  /** The clips that play its sound. */
  clips: Clip[];
  /** How long they are together. */
  seconds: number;
};

/** The longest heard first. */
export function captionSources({
  assets,
  clips,
  tracks,
}: Pick<Project, 'assets' | 'clips' | 'tracks'>): CaptionSource[] {
  const silent = new Set(tracks.filter(({ muted }) => muted).map(({ id }) => id));
  const sources = new Map<string, CaptionSource>();
  for (const clip of listClips(clips)) {
    const { kind, nest, disabled, muted, detached, trackId, duration } = clip;
    const isHeard = kind === 'audio' || (kind === 'video' && !detached);
    if (!isHeard || nest || disabled || muted || silent.has(trackId)) continue;
    const asset = assets[clip.assetId ?? ''];
    // What is still on its way can't be listened to either.
    if (!asset?.hasAudio || asset.missing || asset.cloud?.pending) continue;
    const source = sources.get(asset.id) ?? { asset, clips: [], seconds: 0 };
    source.clips.push(clip);
    source.seconds += duration;
    sources.set(asset.id, source);
  }
  return [...sources.values()].sort((a, b) => b.seconds - a.seconds);
}

/** The files to listen to when nobody has said which: those of the picked clips, else the videos, as music rarely talks. */
export function defaultSources(
  { clips }: Pick<Project, 'clips'>,
  selection: readonly string[],
  sources: readonly CaptionSource[],
): string[] {
  const picked = new Set(selection.filter((id) => id in clips));
  const isPicked = ({ id, linkedTo = '' }: Clip) => picked.has(id) || picked.has(linkedTo);
  const ofPicked = sources.filter((source) => source.clips.some(isPicked));
  const videos = sources.filter(({ asset }) => asset.kind === 'video');
  const chosen = [ofPicked, videos].find(({ length }) => length > 0) ?? sources;
  return chosen.map(({ asset }) => asset.id);
}
