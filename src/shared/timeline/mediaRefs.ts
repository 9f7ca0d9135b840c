/** The places where a clip names media items. */

import type { Clip, Project } from '../project.ts';

export function mediaOf({ assetId, glass, carousel, split }: Clip): string[] {
  const ids = [
    assetId,
    glass?.logo?.asset,
    ...(carousel?.items ?? []),
    ...(split?.cells ?? []).map((cell) => cell.asset),
  ];
  return ids.filter((id) => typeof id === 'string');
}

/** Whether a clip of any sequence shows a media item. */
export function isMediaUsed({ clips, sequences }: Project, assetId: string): boolean {
  return [{ clips }, ...Object.values(sequences)].some((sequence) =>
    Object.values(sequence.clips).some((clip) => mediaOf(clip).includes(assetId)),
  );
}

/** The clip once a media item is gone: null when it shows nothing else, and the same record when it never showed it. */
export function withoutMedia(clip: Clip, assetId: string): Clip | null {
  if (!mediaOf(clip).includes(assetId)) return clip;
  const { glass, carousel, split } = clip;
  const items = carousel?.items.filter((id) => id !== assetId);
  if (clip.assetId === assetId || items?.length === 0) return null;
  const cells = split?.cells.map((cell) => (cell.asset === assetId ? { ...cell, asset: null } : cell));
  return {
    ...clip,
    ...(carousel && items && { carousel: { ...carousel, items } }),
    ...(split && cells && { split: { ...split, cells } }),
    ...(glass?.logo?.asset === assetId && { glass: { ...glass, logo: null } }),
  };
}
