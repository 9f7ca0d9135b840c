/** Files that are made from media files. They are made once for each state of a media file, and kept in the cache. */

import { createHash } from 'node:crypto';
import { DISK_FULL, type FileState } from '#shared/media.ts';
import type { Asset } from '#shared/project.ts';
import { roomLeft } from '../disk.ts';
import { dataPath } from '../folders.ts';
import { fileExists, flushAndRename, withTempFile } from '../wholeFile.ts';
import { fileState } from './source.ts';

const making = new Map<string, Promise<string | null>>();

/** Changes when the file changes, so that older results aren't used any more. */
function cacheKey({ path, size }: Asset, { modified }: FileState): string {
  return createHash('sha1').update(`${path}|${size}|${modified}`).digest('hex').slice(0, 20);
}

/**
 * Returns the path of the cached file with this ending for a media file. If there is none, `make` writes it to the path
 * that it gets, and returns whether that worked. Null when it didn't, or the media file is missing. Equal requests
 * share one job.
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

/** As `cachedFile`, for a file that the user waits for: fails with `DISK_FULL` when there is no room. */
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
    // This has to be passed on: the unfinished file is deleted by now, and the disk doesn't look full any more.
    if (error instanceof Error && error.message === DISK_FULL) throw error;
    return null;
  }
}
