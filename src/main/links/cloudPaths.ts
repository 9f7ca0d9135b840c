/** Where the files of shared links lie. One file of one link has one place, so it comes down only once. */

import { readdir } from 'node:fs/promises';
import { basename, dirname, extname, join } from 'node:path';
import type { CloudAssetInfo, CloudFile } from '#shared/media.ts';
import { startInBytes, startOfText } from '#shared/text/letters.ts';
import { dataPath } from '../folders.ts';

const LONGEST_NAME = 120;
/** File systems take 255 bytes, the ending of an unfinished file included. */
const MOST_BYTES = 240;

const THUMB = 'cloud-thumb.jpg';
const PROVIDERS = ['drive', 'dropbox', 'direct'];

function cloudFolder(provider: string, id: string): string {
  return dataPath('cloud', `${provider}-${id.replace(/[^\w-]/g, '_').slice(0, 60)}`);
}

export function cloudFilePath({ provider, id, name }: CloudFile): string {
  return join(cloudFolder(provider, id), safeCloudName(name));
}

export function cloudThumbPath({ provider, id }: CloudFile): string {
  return join(cloudFolder(provider, id), THUMB);
}

const UNFINISHED = '.part';

/** The file as far as it has come. */
export function partPath(path: string): string {
  return path + UNFINISHED;
}

/** Whether a path is one where such a file can lie. */
export function isCloudPath(path: string): boolean {
  return path === dataPath('cloud', basename(dirname(path)), basename(path));
}

/** Paths of the files that have begun to come, in earlier runs too. */
export async function unfinishedDownloads(): Promise<string[]> {
  const names = await readdir(dataPath('cloud'), { recursive: true }).catch(() => []);
  return names
    .filter((name) => name.endsWith(UNFINISHED))
    .map((name) => dataPath('cloud', name.slice(0, -UNFINISHED.length)));
}

/** Whether a path is where that file would have been put: a project that someone else made could name any. */
export function isCloudPathOf(path: string, { provider, fileId }: CloudAssetInfo): boolean {
  const name = basename(path);
  return PROVIDERS.includes(provider) && path === join(cloudFolder(provider, fileId), safeCloudName(name));
}

export function safeCloudName(name: string): string {
  const safe = name
    .trim()
    .replace(/[\\/:*?"<>|\p{Cc}]/gu, '_')
    .replace(/^\.+$/, '');
  const end = extname(safe);
  const stem = startOfText(safe.slice(0, safe.length - end.length), Math.max(0, LONGEST_NAME - end.length));
  const short = startInBytes(stem, MOST_BYTES - Buffer.byteLength(end)) + end;
  return short === THUMB ? `_${short}` : short || 'file';
}
