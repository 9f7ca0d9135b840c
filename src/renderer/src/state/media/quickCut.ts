/** Quick cut: choosing parts of a file before they go on the timeline. */

import { create } from 'zustand';
import type { Asset } from '#shared/project.ts';
import { clipEnd, TOUCH } from '#shared/timeline/tracks.ts';
import { get, set, useStore } from '../core.ts';
import { seek } from '../playhead.ts';
import { addAssetClip } from '../timeline/tracks.ts';

/** Which file the quick-cut window shows; null while it is shut. */
export const useQuickCut = create<{ assetId: string | null }>()(() => ({ assetId: null }));

/** The media item, if parts can be taken from it. */
export function cuttableAsset(assetId: string | null): Asset | null {
  const asset = get().project.assets[assetId ?? ''];
  return asset && !asset.missing && asset.kind !== 'image' ? asset : null;
}

/** Opens the window on a file; false when no parts can be taken from it. */
export function openQuickCut(assetId: string): boolean {
  if (!cuttableAsset(assetId)) return false;
  // Only one of the two can be listened to.
  set({ playing: false });
  useQuickCut.setState({ assetId });
  return true;
}

export function closeQuickCut(): void {
  useQuickCut.setState({ assetId: null });
}

/** The ids of the clips that were made from parts. */
const parts = new Set<string>();

/**
 * From now on the playhead follows undo and redo: back to the start of a part that is undone, and to the end of one
 * that is redone.
 */
function watchParts(): void {
  useStore.subscribe(({ project, playhead, future }, before) => {
    if (future.length === before.future.length) return;
    const isHere = (t: number) => Math.abs(playhead - t) < TOUCH;
    for (const id of parts) {
      const clip = project.clips[id];
      const last = before.project.clips[id];
      if (last && !clip && isHere(clipEnd(last))) seek(last.start);
      if (clip && !last && isHere(clip.start)) seek(clipEnd(clip));
    }
  });
}

/**
 * Puts a part of a file, in its own seconds, at the playhead, which then goes to its end: the next part comes after it.
 * `insert` moves everything from there on later. Returns the new clip's id.
 */
export function addCutPart(assetId: string, from: number, to: number, insert = false): string | null {
  if (!cuttableAsset(assetId) || !(to > from)) return null;
  const id = addAssetClip(assetId, { time: get().playhead, part: { from, to }, insert });
  const clip = get().project.clips[id ?? ''];
  if (!clip) return null;
  seek(clipEnd(clip));
  if (!parts.size) watchParts();
  parts.add(clip.id);
  return id;
}
