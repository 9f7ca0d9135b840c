/** Free space on the disk of the data folder. Large jobs leave enough of it for projects and recordings. */

import { statfs } from 'node:fs/promises';
import { DISK_FULL } from '#shared/media.ts';
import { dataPath } from './folders.ts';
import { errorCode } from './wholeFile.ts';

/** Bytes that stay free. */
const RESERVE = 50_000_000;
const NEXT_LOOK = 500;

export async function freeBytes(): Promise<number> {
  // Some systems don't say.
  const disk = await statfs(dataPath()).catch(() => null);
  return disk ? disk.bavail * disk.bsize : Number.POSITIVE_INFINITY;
}

/** How many more bytes may be written; negative when the disk is too full already. */
export async function roomLeft(): Promise<number> {
  return (await freeBytes()) - RESERVE;
}

/**
 * Runs a job that writes a lot: `bytes` of it, or 0 when that isn't known. Fails with `DISK_FULL` when there is no
 * room, and stops the job when the room is used up.
 */
export async function withinRoom<T>(bytes: number, job: (signal: AbortSignal) => Promise<T>): Promise<T> {
  const full = new AbortController();
  const look = async (needed: number) => {
    if ((await roomLeft()) < needed) full.abort(new Error(DISK_FULL));
  };
  await look(bytes);
  full.signal.throwIfAborted();
  const watch = setInterval(look, NEXT_LOOK, 0);
  try {
    const result = await job(full.signal);
    await look(0);
    full.signal.throwIfAborted();
    return result;
  } finally {
    clearInterval(watch);
  }
}

/** Whether a write failed because the disk is full: the system's error, or our own `DISK_FULL`. */
export function isDiskFullError(error: unknown): boolean {
  return ['ENOSPC', 'EDQUOT'].includes(errorCode(error)) || (error instanceof Error && error.message === DISK_FULL);
}
