/** Small files that are read, changed and written again. One that is there and can't be read is no empty one. */

import { readFile, rename } from 'node:fs/promises';
import { errorCode, fileExists, writeWhole } from '../wholeFile.ts';

export type StoredFile<T> = {
  /** Null when there is nothing that can be read. */
  content: T | null;
  /** The file is there, and can't be read. */
  isDamaged: boolean;
};

/** `read` throws, or returns null, for what isn't such a file's content. */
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

/** A damaged file is kept beside the one that takes its place. */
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
    // Without a file the next change would take all that it held for removed.
    await rename(aside, path);
    throw error;
  }
}
