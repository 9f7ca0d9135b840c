/** Copies of the LUT files that projects use, so that a grade outlives its file being moved, deleted or unplugged. */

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

/** Where the copy of a file lies, if there is one. */
export function copyPath(path: string): string {
  const name = createHash('sha1').update(path).digest('hex').slice(0, 16);
  return dataPath('lut-cache', name + extname(path).toLowerCase());
}

export async function cachedLut(path: string): Promise<string | null> {
  const copy = copyPath(path);
  return isLut(path) && (await fileExists(copy)) ? copy : null;
}

/** Copies a LUT file, or renews its copy. A file that can't be copied goes without. */
export async function cacheLut(path: string): Promise<void> {
  // An own file becomes its copy when it is deleted.
  if (!isLut(path) || isOwnLut(path)) return;
  const copy = copyPath(path);
  await inOrder(copy, () => renew(path, copy)).catch(() => {});
}

async function renew(path: string, copy: string): Promise<void> {
  if (!(await isThere(path))) return;
  const file = await stat(path);
  if (!file.isFile() || file.size > MAX_BYTES) return;
  const old = await stat(copy).catch(() => null);
  // A file that was copied or unpacked to there is as old as its content says: only `ctime` tells that it is another one.
  if (old && old.mtimeMs >= Math.max(file.mtimeMs, file.ctimeMs)) return;
  // The copy also outlives a file that was spoilt.
  if (old && !parseLutFile(await readFile(path, 'utf8'), path)) return;
  await withTempFile(copy, async (unfinished) => {
    await copyFile(path, unfinished);
    await flushAndRename(unfinished, copy);
  });
}
