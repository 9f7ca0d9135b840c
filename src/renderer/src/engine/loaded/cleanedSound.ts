/**
 * The cleaned copies of the clips' sounds. The host makes each copy once, and the viewer then plays it instead of the
 * file.
 */

import { assetUrl } from '#shared/mediaUrl.ts';
import type { Asset } from '#shared/project.ts';
import { type CleanSettings, cleanActive } from '#shared/sound/clean.ts';
import { cleanKey } from '#shared/sound/cleanGraph.ts';
import { api } from '#window/state/api.ts';
import { createLoader } from './createLoader.ts';

/**
 * The host starts only when a clip's settings haven't changed for this long, in milliseconds, since sliders are
 * dragged.
 */
const SETTLE_MS = 350;

/** A file, and the settings with which its sound is cleaned. */
type Wanted = { asset: Asset; clean: CleanSettings };

function keyOf({ asset, clean }: Wanted): string {
  return `${assetUrl(asset)}|${cleanKey(clean)}`;
}

/** Loads the path of a copy: the host returns it when the copy is made. */
const copies = createLoader(async ({ asset, clean }: Wanted) => {
  listenForProgress();
  try {
    return await api.makeClean(asset, clean);
  } finally {
    progress.delete(progressKey(asset.path, cleanKey(clean)));
  }
}, keyOf);
export const { onChange: onCleanReady } = copies;

/** The progress of the copies that the host is making, 0 to 1. */
const progress = new Map<string, number>();
const progressListeners = new Set<() => void>();

function progressKey(path: string, key: string): string {
  return `${path}|${key}`;
}

let isListening = false;

function listenForProgress(): void {
  if (isListening) return;
  isListening = true;
  api.onClean(({ path, key, progress: done }) => {
    progress.set(progressKey(path, key), done);
    for (const listener of progressListeners) listener();
  });
}

/** Returns the progress of a copy, 0 to 1; null when the host isn't making it. */
export function cleanProgress({ path }: Asset, clean: CleanSettings): number | null {
  return progress.get(progressKey(path, cleanKey(clean))) ?? null;
}

/** Calls back whenever the progress of a copy changes. Returns how to unsubscribe. */
export function onCleanProgress(listener: () => void): () => void {
  progressListeners.add(listener);
  return () => {
    progressListeners.delete(listener);
  };
}

/** The clips whose settings have just changed, by id. When its timer ends, the copy is requested. */
const settlingClips = new Map<string, { key: string; timer: ReturnType<typeof setTimeout> }>();

/**
 * Returns the path of a clip's copy: null when it can't be made, undefined while that isn't known. Requests it if
 * necessary.
 */
function copyFor(asset: Asset, clean: CleanSettings | undefined, clipId: string): string | null | undefined {
  const wanted = clean && cleanActive(clean) ? { asset, clean } : null;
  const key = wanted ? keyOf(wanted) : '';
  const copy = copies.values.get(key);
  const next = settlingClips.get(clipId);
  if (next && (copy !== undefined || next.key !== key)) {
    clearTimeout(next.timer);
    settlingClips.delete(clipId);
  }
  if (wanted && copy === undefined && !settlingClips.has(clipId)) {
    const settled = () => {
      settlingClips.delete(clipId);
      copies.get(wanted);
    };
    settlingClips.set(clipId, { key, timer: setTimeout(settled, SETTLE_MS) });
  }
  return copy;
}

/** Returns the path of the cleaned copy that a clip should play; null while it should play its own file. */
export function cleanPath(asset: Asset, clean: CleanSettings | undefined, clipId: string): string | null {
  return copyFor(asset, clean, clipId) ?? null;
}

export function cleanState(asset: Asset, clean: CleanSettings, clipId: string): 'ready' | 'failed' | 'working' {
  const copy = copyFor(asset, clean, clipId);
  if (copy === undefined) return 'working';
  return copy === null ? 'failed' : 'ready';
}

/** Makes the copy now, and returns its path. The host checks again: the copy may be deleted, or may work this time. */
export function ensureClean(asset: Asset, clean: CleanSettings): Promise<string | null> {
  copies.values.delete(keyOf({ asset, clean }));
  return copies.load({ asset, clean });
}
