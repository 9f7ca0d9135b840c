/**
 * Writes files under a temporary name first, so that there is always the whole old file or the whole new one, even if
 * the program is killed or the disk is full. Everything that is being written is listed here, so that quit.ts can wait
 * for it.
 */

import { rmSync } from 'node:fs';
import { access, mkdir, open, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { basename, dirname, isAbsolute, join, sep } from 'node:path';
import { parseJson } from '#shared/shape.ts';

type Content = string | Uint8Array;

/** A file that the disk has refused, with its content. */
export type UnsavedFile = { path: string; content: Content; save: () => Promise<void> };

/** The names of unfinished files, with the id of the process that writes them and a number. */
const UNFINISHED = /^qirvane-unfinished-(\d+)-\d+$/;

const REASONS: Record<string, string> = {
  ENOSPC: 'the disk is full',
  EDQUOT: 'your share of the disk is full',
  EROFS: 'the disk is read-only',
  EACCES: 'writing there is not allowed',
  EPERM: 'writing there is not allowed',
};

const runningJobs = new Map<string, Promise<void>>();
const tidyJobs = new Map<string, Promise<boolean>>();

const unfinishedPaths = new Set<string>();
let count = 0;
process.on('exit', () => {
  for (const path of unfinishedPaths) rmSync(path, { recursive: true, force: true });
});

export async function fileExists(path: string): Promise<boolean> {
  try {
    await access(path);
    return true;
  } catch {
    return false;
  }
}

/** Returns what a JSON file holds; undefined when it is missing or damaged. */
export async function readJson(path: string): Promise<unknown> {
  return parseJson(await readFile(path, 'utf8').catch(() => ''));
}

/** Runs a job once the earlier jobs of the same key have ended or failed. */
export function inOrder<T>(key: string, job: () => Promise<T>): Promise<T> {
  const result = (runningJobs.get(key) ?? Promise.resolve()).then(job);
  const ended: Promise<void> = Promise.allSettled([result]).then(() => {
    if (runningJobs.get(key) === ended) runningJobs.delete(key);
  });
  runningJobs.set(key, ended);
  return result;
}

/** Waits until nothing is being written, in `folder` or anywhere. Writes that begin meanwhile are waited for too. */
export async function allWritten(folder?: string): Promise<void> {
  const isMeant = (key: string) => !folder || !isAbsolute(key) || key.startsWith(folder + sep);
  const jobs = () => [...runningJobs].flatMap(([key, job]) => (isMeant(key) ? job : []));
  for (let left = jobs(); left.length > 0; left = jobs()) await Promise.all(left);
}

/** Writes a file or replaces it, and makes its folder if needed. `mode` holds the file's permissions. */
export function writeWhole(path: string, content: Content, mode?: number): Promise<void> {
  return inOrder(path, () => write(path, content, mode));
}

/** Writes a file only if there is none of that name; returns false otherwise. */
export function writeNew(path: string, content: Content): Promise<boolean> {
  return inOrder(path, async () => {
    if (await fileExists(path)) return false;
    await write(path, content);
    return true;
  });
}

async function write(path: string, content: Content, mode?: number): Promise<void> {
  try {
    await withTempFile(path, async (unfinished) => {
      await writeFile(unfinished, content, { mode });
      await flushAndRename(unfinished, path);
    });
  } catch (error) {
    throw writeError(path, error);
  }
}

/** An error that explains to people why a file couldn't be written. */
export function writeError(path: string, error: unknown): Error {
  const reason = REASONS[errorCode(error)] ?? (error instanceof Error ? error.message : String(error));
  return new Error(`“${basename(path)}” could not be written to ${dirname(path)}: ${reason}`, { cause: error });
}

/**
 * Calls `make` with a temporary path beside `path`, for a file or a folder of files. Whatever is still there afterwards
 * is deleted: `make` keeps its result with `flushAndRename`.
 */
export async function withTempFile<T>(path: string, make: (unfinished: string) => Promise<T>): Promise<T> {
  const folder = dirname(path);
  // On a read-only disk the recursive form has a misleading error.
  await mkdir(folder, { recursive: true }).catch(() => mkdir(folder));
  await removeUnfinishedOnce(folder);
  const name = join(folder, `qirvane-unfinished-${process.pid}-${++count}`);
  unfinishedPaths.add(name);
  try {
    return await make(name);
  } finally {
    await rm(name, { recursive: true, force: true }).catch(() => {});
    unfinishedPaths.delete(name);
  }
}

/** Waits until a file is on disk completely, and then renames it to `path`. */
export async function flushAndRename(unfinished: string, path: string): Promise<void> {
  const file = await open(unfinished, 'r+');
  try {
    await file.sync();
  } finally {
    await file.close();
  }
  await rename(unfinished, path);
}

/** The system's code for an error, such as "ENOENT"; "" when it has none. */
export function errorCode(error: unknown): string {
  if (!(error instanceof Error)) return '';
  return 'code' in error ? String(error.code) : errorCode(error.cause);
}

/**
 * Deletes the unfinished files of killed programs in a folder, once in each run. Returns false when some may be left:
 * another program is still writing them, or the folder can't be read.
 */
export function removeUnfinishedOnce(folder: string): Promise<boolean> {
  const done = tidyJobs.get(folder) ?? removeUnfinished(folder);
  tidyJobs.set(folder, done);
  return done;
}

async function removeUnfinished(folder: string): Promise<boolean> {
  const names = await readdir(folder).catch(() => null);
  const unfinished = names?.filter((name) => UNFINISHED.test(name)) ?? [];
  const left = unfinished.filter((name) => {
    const writer = Number(UNFINISHED.exec(name)?.[1]);
    return writer === process.pid || !isRunning(writer);
  });
  await Promise.all(left.map((name) => rm(join(folder, name), { recursive: true, force: true }).catch(() => {})));
  return names !== null && left.length === unfinished.length;
}

export function isRunning(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return errorCode(error) === 'EPERM';
  }
}
