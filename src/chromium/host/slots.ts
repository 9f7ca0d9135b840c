/** Reads the files through which the page sends large byte arrays. slotWorker.ts writes them. */

import { type FileHandle, open, readdir } from 'node:fs/promises';
import { join } from 'node:path';

/** Finds the files that begin with the marks, among all files that pages have stored in the browser's profile. */
export async function findSlots(profile: string, marks: string[]): Promise<FileHandle[]> {
  const stored = join(profile, 'Default', 'File System');
  const entries = await readdir(stored, { recursive: true, withFileTypes: true });
  const found = new Map<string, FileHandle>();
  for (const entry of entries.filter((entry) => entry.isFile())) {
    const file = await open(join(entry.parentPath, entry.name));
    const { bytesRead, buffer } = await file.read(Buffer.alloc(36), 0, 36, 0);
    const mark = buffer.toString('utf8', 0, bytesRead);
    if (marks.includes(mark)) found.set(mark, file);
    else await file.close();
  }
  return marks.flatMap((mark) => found.get(mark) ?? []);
}

export async function readSlot(file: FileHandle, length: number): Promise<Uint8Array> {
  const bytes = new Uint8Array(length);
  const { bytesRead } = await file.read(bytes, 0, length, 0);
  if (bytesRead < length) throw new Error('A large message is cut off');
  return bytes;
}
