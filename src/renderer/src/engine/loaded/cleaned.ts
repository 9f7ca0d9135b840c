/** Cleaned copies of the clips' sounds. The host makes each once, and the window then plays it in place of the file. */

import type { Asset } from '#shared/project.ts';
import { type CleanSettings, cleanActive } from '#shared/sound/clean.ts';
import { cleanKey } from '#shared/sound/cleanGraph.ts';
import { api } from '#window/state/api.ts';

/** How long a clip's settings stay the same before the host begins, in milliseconds: sliders are being moved. */
const SETTLE_MS = 350;

type Job = {
  /** What the host answered, undefined as long as it works. */
  made?: string | null;
  answer: Promise<string | null>;
};

const jobs = new Map<string, Job>();
/** Which job each clip is about to ask for, by the clip's id. */
const waiting = new Map<string, { key: string; timer: ReturnType<typeof setTimeout> }>();
const listeners = new Set<() => void>();

function keyOf({ path, size }: Asset, clean: CleanSettings): string {
  return `${path}|${size}|${cleanKey(clean)}`;
}

function start(key: string, asset: Asset, clean: CleanSettings): Job {
  const answer = api.makeClean(asset, clean).catch(() => null);
  const job: Job = { answer };
  jobs.set(key, job);
  answer.then((made) => {
    job.made = made;
    for (const listener of listeners) listener();
  });
  return job;
}

/** The job for what a clip asks for now, undefined while that is about to begin. */
function jobFor(asset: Asset, clean: CleanSettings | undefined, clipId: string): Job | undefined {
  const key = clean && cleanActive(clean) ? keyOf(asset, clean) : '';
  const job = jobs.get(key);
  const next = waiting.get(clipId);
  if (next && (job || next.key !== key)) {
    clearTimeout(next.timer);
    waiting.delete(clipId);
  }
  if (clean && key && !job && !waiting.has(clipId)) {
    const settled = () => {
      waiting.delete(clipId);
      if (!jobs.has(key)) start(key, asset, clean);
    };
    waiting.set(clipId, { key, timer: setTimeout(settled, SETTLE_MS) });
  }
  return job;
}

/** The file to play for a clip; null when that is its own, for now or for good. */
export function cleanPath(asset: Asset, clean: CleanSettings | undefined, clipId: string): string | null {
  return jobFor(asset, clean, clipId)?.made ?? null;
}

export function cleanState(asset: Asset, clean: CleanSettings, clipId: string): 'ready' | 'failed' | 'working' {
  const made = jobFor(asset, clean, clipId)?.made;
  if (made === undefined) return 'working';
  return made === null ? 'failed' : 'ready';
}

/** Has the copy made now, and answers its path. The host is asked anew: a copy may be gone, or come off this time. */
export function ensureClean(asset: Asset, clean: CleanSettings): Promise<string | null> {
  const key = keyOf(asset, clean);
  const job = jobs.get(key);
  return (job && job.made === undefined ? job : start(key, asset, clean)).answer;
}

/** Calls back whenever a copy was made or has failed; answers how to end that. */
export function onCleanReady(listener: () => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}
