/**
 * Small settings files that are read, changed and written again. A damaged file isn't treated as an empty one: it is
 * kept.
 */

import { readFile, rename } from 'node:fs/promises';
import { errorCode, fileExists, writeWhole } from '../wholeFile.ts';

export type StoredFile<T> = {
  /** Null when there is nothing that can be read. */
  content: T | null;
  /** The file exists, but can't be read. */
  isDamaged: boolean;
};

/** Reads a file. `read` parses its content, and throws or returns null when that is damaged. */
export async function readStored<T>(path: string, read: (bytes: Buffer) => Promise<T | null>): Promise<StoredFile<T>> {
  let bytes: Buffer;
  try {
    bytes = await readFile(path);
  } catch (error) {
    return { content: null, isDamaged: errorCode(error) !== 'ENOENT' };
  }
  const content = await read(bytes).catch(() => null);
  return { content, isDamaged: content === null };
}

/** Writes a file. A damaged one is renamed first, and kept beside the new one. */
export async function writeStored(
  path: string,
  content: string | Uint8Array,
  isDamaged: boolean,
  mode?: number,
): Promise<void> {
  if (!isDamaged) return writeWhole(path, content, mode);
  const name = `${path}.damaged`;
  const aside = (await fileExists(name)) ? `${name}-${Date.now()}` : name;
  await rename(path, aside);
  try {
    await writeWhole(path, content, mode);
  } catch (error) {
    // Without the file, the next change would count everything in it as removed.
    await rename(aside, path);
    throw error;
  }
}
