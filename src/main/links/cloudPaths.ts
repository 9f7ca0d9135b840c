/** The paths of files from shared links. A file of a link always has the same path, so it is downloaded only once. */

import { readdir } from 'node:fs/promises';
import { basename, dirname, extname, join } from 'node:path';
import type { CloudAssetInfo, CloudFile } from '#shared/media.ts';
import { startInBytes, startOfText } from '#shared/text/letters.ts';
import { dataPath } from '../folders.ts';

const LONGEST_NAME = 120;
/** File systems allow 255 bytes, and ".part" has to fit in too. */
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

/** The path of a file's unfinished download. */
export function partPath(path: string): string {
  return path + UNFINISHED;
}

/** Whether a path can be that of a file from a shared link. */
export function isCloudPath(path: string): boolean {
  return path === dataPath('cloud', basename(dirname(path)), basename(path));
}

/** The final paths of all files whose download has begun, also in earlier runs. */
export async function unfinishedDownloads(): Promise<string[]> {
  const names = await readdir(dataPath('cloud'), { recursive: true }).catch(() => []);
  return names
    .filter((name) => name.endsWith(UNFINISHED))
    .map((name) => dataPath('cloud', name.slice(0, -UNFINISHED.length)));
}

/** Whether a path is the one for that file. A project that someone else made could name any path. */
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
