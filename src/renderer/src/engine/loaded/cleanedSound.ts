/** Cleaned copies of the clips' sounds. The host makes each once, and the window then plays it in place of the file. */

import { assetUrl } from '#shared/mediaUrl.ts';
import type { Asset } from '#shared/project.ts';
import { type CleanSettings, cleanActive } from '#shared/sound/clean.ts';
import { cleanKey } from '#shared/sound/cleanGraph.ts';
import { api } from '#window/state/api.ts';
import { createLoader } from './createLoader.ts';

/** How long a clip's settings stay the same before the host begins, in milliseconds: sliders are being moved. */
const SETTLE_MS = 350;

/** A file and how its sound is cleaned. */
type Wanted = { asset: Asset; clean: CleanSettings };

function keyOf({ asset, clean }: Wanted): string {
  return `${assetUrl(asset)}|${cleanKey(clean)}`;
}

/** The paths of the copies. */
const copies = createLoader(async ({ asset, clean }: Wanted) => {
  listenForProgress();
  try {
    return await api.makeClean(asset, clean);
  } finally {
    progress.delete(progressKey(asset.path, cleanKey(clean)));
  }
}, keyOf);
export const { onChange: onCleanReady } = copies;

/** How far the host is with the copies that it is making, 0 to 1. */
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

/** How far the host is with a copy, 0 to 1; null when it isn't making it. */
export function cleanProgress({ path }: Asset, clean: CleanSettings): number | null {
  return progress.get(progressKey(path, cleanKey(clean))) ?? null;
}

/** Calls back as copies come on. Returns what ends that. */
export function onCleanProgress(listener: () => void): () => void {
  progressListeners.add(listener);
  return () => {
    progressListeners.delete(listener);
  };
}

/** What each clip is about to ask for, by the clip's id. */
const settlingClips = new Map<string, { key: string; timer: ReturnType<typeof setTimeout> }>();

/** The copy that a clip plays from: null when it can't be had, undefined as long as that isn't known. */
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

/** The file to play for a clip; null when that is its own, for now or for good. */
export function cleanPath(asset: Asset, clean: CleanSettings | undefined, clipId: string): string | null {
  return copyFor(asset, clean, clipId) ?? null;
}

export function cleanState(asset: Asset, clean: CleanSettings, clipId: string): 'ready' | 'failed' | 'working' {
  const copy = copyFor(asset, clean, clipId);
  if (copy === undefined) return 'working';
  return copy === null ? 'failed' : 'ready';
}

/** Has the copy made now, and gives its path. The host is asked anew: a copy may be gone, or come off this time. */
export function ensureClean(asset: Asset, clean: CleanSettings): Promise<string | null> {
  copies.values.delete(keyOf({ asset, clean }));
  return copies.load({ asset, clean });
}
