/** What is made of media files: once for one state of a file, and kept until the cache is cleared. */

import { createHash } from 'node:crypto';
import { DISK_FULL, type FileState } from '#shared/media.ts';
import type { Asset } from '#shared/project.ts';
import { roomLeft } from '../disk.ts';
import { dataPath } from '../folders.ts';
import { fileExists, flushAndRename, withTempFile } from '../wholeFile.ts';
import { fileState } from './source.ts';

const making = new Map<string, Promise<string | null>>();

/** Names one state of a file: what was made of it before it changed is not found again. */
function cacheKey({ path, size }: Asset, { modified }: FileState): string {
  return createHash('sha1').update(`${path}|${size}|${modified}`).digest('hex').slice(0, 20);
}

/**
 * The path of what the cache holds of a media file under this ending. If it isn't there, `make` writes it to the path
 * it is given and says whether that worked; null when it didn't or there is no such file. Equal requests share one job.
 */
export async function cachedFile(
  asset: Asset,
  ending: string,
  make: (unfinished: string) => Promise<boolean>,
): Promise<string | null> {
  const file = await fileState(asset.path);
  if (!file) return null;
  const path = dataPath('cache', cacheKey(asset, file) + ending);
  const job = making.get(path) ?? makeOnce(path, make).finally(() => making.delete(path));
  making.set(path, job);
  return job;
}

/** As `cached`, for what the user waits for: fails with `DISK_FULL` where there is no room for it. */
export async function cachedCopy(...request: Parameters<typeof cachedFile>): Promise<string | null> {
  const path = await cachedFile(...request);
  if (path === null && (await roomLeft()) < 0) throw new Error(DISK_FULL);
  return path;
}

async function makeOnce(path: string, make: (unfinished: string) => Promise<boolean>): Promise<string | null> {
  if (await fileExists(path)) return path;
  try {
    return await withTempFile(path, async (unfinished) => {
      if (!(await make(unfinished))) return null;
      await flushAndRename(unfinished, path);
      return path;
    });
  } catch (error) {
    // The room that the job had taken is free again, so that nobody could tell later.
    if (error instanceof Error && error.message === DISK_FULL) throw error;
    return null;
  }
}
