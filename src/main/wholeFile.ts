/**
 * Writing files whole: a reader, a killed program or a full disk meets the old file or the new one, never a part of
 * one. Everything that is being written is known here, so that the program can wait for it before it ends.
 */

import { access, constants, copyFile, link, mkdir, open, readdir, rename, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';

type Content = string | Uint8Array;

const UNFINISHED = /^\.qirvane-(\d+)-\d+\.tmp$/;

const REASONS: Record<string, string> = {
  ENOSPC: 'the disk is full',
  EDQUOT: 'your share of the disk is full',
  EROFS: 'the disk is read-only',
  EACCES: 'writing there is not allowed',
  EPERM: 'writing there is not allowed',
};

const running = new Map<string, Promise<void>>();
const tidied = new Map<string, Promise<void>>();
let written = 0;

export async function fileExists(path: string): Promise<boolean> {
  try {
    await access(path);
    return true;
  } catch {
    return false;
  }
}

/** Runs a job once the earlier jobs of the same key have ended, well or badly. */
export function inOrder<T>(key: string, job: () => Promise<T>): Promise<T> {
  const result = (running.get(key) ?? Promise.resolve()).then(job);
  const ended: Promise<void> = Promise.allSettled([result]).then(() => {
    if (running.get(key) === ended) running.delete(key);
  });
  running.set(key, ended);
  return result;
}

/** Waits until nothing is being written, what joins meanwhile included. */
export async function allWritten(): Promise<void> {
  while (running.size > 0) await Promise.all(running.values());
}

/** Writes a file, its folder too if needed, in place of the one that is there. */
export function writeWhole(path: string, content: Content): Promise<void> {
  return inOrder(path, () => writeBeside(path, content, (unfinished) => rename(unfinished, path)));
}

/** Writes a file only where none is; false when the name is taken. */
export function writeNew(path: string, content: Content): Promise<boolean> {
  return inOrder(path, async () => {
    if (await fileExists(path)) return false;
    return writeBeside(path, content, (unfinished) => placeNew(unfinished, path));
  });
}

async function writeBeside<T>(path: string, content: Content, place: (unfinished: string) => Promise<T>): Promise<T> {
  const folder = dirname(path);
  const unfinished = join(folder, `.qirvane-${process.pid}-${++written}.tmp`);
  try {
    // Of a read-only disk the recursive form only says that the folder isn't there.
    await mkdir(folder, { recursive: true }).catch(() => mkdir(folder));
    await tidyOnce(folder);
    const file = await open(unfinished, 'w');
    try {
      await file.writeFile(content);
      await file.sync();
    } finally {
      await file.close();
    }
    return await place(unfinished);
  } catch (error) {
    const reason = REASONS[codeOf(error)] ?? (error instanceof Error ? error.message : String(error));
    throw new Error(`“${basename(path)}” could not be written to ${folder}: ${reason}`, { cause: error });
  } finally {
    await rm(unfinished, { force: true }).catch(() => {});
  }
}

async function placeNew(unfinished: string, path: string): Promise<boolean> {
  try {
    await link(unfinished, path).catch((error) => {
      if (codeOf(error) === 'EEXIST') throw error;
      // Some disks have no hard links.
      return copyFile(unfinished, path, constants.COPYFILE_EXCL);
    });
    return true;
  } catch (error) {
    if (codeOf(error) === 'EEXIST') return false;
    throw error;
  }
}

function codeOf(error: unknown): string {
  return error instanceof Error && 'code' in error ? String(error.code) : '';
}

/** Removes what killed programs left half written in a folder, before this one writes there for the first time. */
function tidyOnce(folder: string): Promise<void> {
  const done = tidied.get(folder) ?? tidy(folder);
  tidied.set(folder, done);
  return done;
}

async function tidy(folder: string): Promise<void> {
  const names = await readdir(folder).catch(() => []);
  const left = names.filter((name) => {
    const writer = UNFINISHED.exec(name)?.[1];
    return writer && (Number(writer) === process.pid || !isRunning(Number(writer)));
  });
  await Promise.all(left.map((name) => rm(join(folder, name), { force: true }).catch(() => {})));
}

function isRunning(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return codeOf(error) === 'EPERM';
  }
}
