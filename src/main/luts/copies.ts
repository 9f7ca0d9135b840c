/**
 * Keeps copies of the LUT files that projects use. Grades still work when the file is moved, deleted or on an unplugged
 * drive.
 */

import { createHash } from 'node:crypto';
import { copyFile, readFile, stat } from 'node:fs/promises';
import { extname } from 'node:path';
import { parseLutFile } from '#shared/color/lutFiles.ts';
import { dataPath } from '../folders.ts';
import { isThere } from '../media/source.ts';
import { fileExists, flushAndRename, inOrder, withTempFile } from '../wholeFile.ts';
import { isLut, isOwnLut } from './files.ts';

/** Larger files are not copied, in bytes. */
const MAX_BYTES = 48 * 2 ** 20;

/** The path for a file's copy. */
export function copyPath(path: string): string {
  const name = createHash('sha1').update(path).digest('hex').slice(0, 16);
  return dataPath('lut-cache', name + extname(path).toLowerCase());
}

export async function cachedLut(path: string): Promise<string | null> {
  const copy = copyPath(path);
  return isLut(path) && (await fileExists(copy)) ? copy : null;
}

/** Copies a LUT file, or renews its copy. Errors are ignored. */
export async function cacheLut(path: string): Promise<void> {
  // Files in the own folder are moved to the copies when they are deleted.
  if (!isLut(path) || isOwnLut(path)) return;
  const copy = copyPath(path);
  await inOrder(copy, () => renew(path, copy)).catch(() => {});
}

async function renew(path: string, copy: string): Promise<void> {
  if (!(await isThere(path))) return;
  const file = await stat(path);
  if (!file.isFile() || file.size > MAX_BYTES) return;
  const old = await stat(copy).catch(() => null);
  // A file that was copied or unpacked there can have an old `mtime`, but its `ctime` is new.
  if (old && old.mtimeMs >= Math.max(file.mtimeMs, file.ctimeMs)) return;
  // A damaged file doesn't replace a good copy.
  if (old && !parseLutFile(await readFile(path, 'utf8'), path)) return;
  await withTempFile(copy, async (unfinished) => {
    await copyFile(path, unfinished);
    await flushAndRename(unfinished, copy);
  });
}
