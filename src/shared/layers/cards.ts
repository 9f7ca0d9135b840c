/** Media on cards: what carousels and split screens have in common. */

import type { Size } from '../geometry.ts';
import { type Asset, type Clip, newClip, type Project } from '../project.ts';
import { clipEnd } from '../timeline/tracks.ts';
import { carouselItemTime, carouselTime, MAX_ITEMS } from './carousel.ts';
import { shows } from './kind.ts';
import { cellTime, EMPTY_CELL, shownCells } from './split.ts';

export function hasCards(clip: Clip): boolean {
  return shows(clip, 'carousel') || shows(clip, 'split');
}

/** A file that a clip plays or shows: its own, or the one on its card `card`. */
export type FileUse = { clip: Clip; asset: Asset; card?: number };

/** The files that a clip shows and plays. */
export function filesOf(clip: Clip, assets: Record<string, Asset>): FileUse[] {
  if (hasCards(clip)) {
    return cardAssets(clip, assets).flatMap((asset, card) => (asset ? { clip, asset, card } : []));
  }
  const asset = assets[clip.assetId ?? ''];
  return asset ? [{ clip, asset }] : [];
}

/** The cell of a split screen that is heard. */
export function heardCell({ tracks, assets }: Project, clip: Clip): Required<FileUse> | null {
  if (!shows(clip, 'split') || clip.disabled || clip.muted) return null;
  if (tracks.find(({ id }) => id === clip.trackId)?.muted) return null;
  const card = clip.split.sound;
  const asset = cardAssets(clip, assets)[card];
  return asset?.hasAudio && !asset.missing ? { clip, asset, card } : null;
}

const VIDEO_KEY = /^car:(.*):\d+$/;

/** The texture key of a card's video, and the id of the clip that plays it. */
export function cardVideoKey(clipId: string, card: number): string {
  return `car:${clipId}:${card}`;
}

/** The id of the clip that a card's texture key belongs to; any other id is returned as it is. */
export function clipIdOfCard(id: string): string {
  return id.match(VIDEO_KEY)?.[1] ?? id;
}

/**
 * The clip that plays a file at timeline time `t`. For a card's video, a clip is made up: it begins where the video
 * last started over, and ends with the clip that has the card.
 */
export function playingClip({ clip, asset, card }: FileUse, t: number): Clip {
  if (card === undefined) return clip;
  const { trackId, group } = clip;
  const start = t - cardTimeOf(clip, card, t, asset.duration);
  return {
    ...newClip({
      id: cardVideoKey(clip.id, card),
      kind: 'video',
      name: asset.name,
      trackId,
      start,
      duration: clipEnd(clip) - start,
    }),
    assetId: asset.id,
    ...(group && { group }),
  };
}

/** The pictures' sizes as the media items tell them: so a layout needn't wait for pictures, nor jump when one comes. */
export function cardSizes(clip: Clip, assets: Record<string, Asset>): Size[] {
  return cardAssets(clip, assets).map((asset) => ({ width: asset?.width || 1, height: asset?.height || 1 }));
}

/** The media item on each card or cell in order, null for an empty cell and for an item that has left the project. */
export function cardAssets(clip: Clip, assets: Record<string, Asset>): (Asset | null)[] {
  const ids = shows(clip, 'split')
    ? shownCells(clip.split).map((cell) => cell.asset)
    : (clip.carousel?.items.slice(0, MAX_ITEMS) ?? []);
  return ids.map((id) => (id === null ? null : (assets[id] ?? null)));
}

/** The second of the video on card `index`, `length` seconds long, that shows at timeline time `t`. */
export function cardTimeOf(clip: Clip, index: number, t: number, length: number): number {
  if (shows(clip, 'split')) return cellTime(clip.split.cells[index] ?? EMPTY_CELL, t - clip.start, length);
  return carouselItemTime(carouselTime(clip, t), length);
}
