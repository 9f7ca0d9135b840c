/** Copies work that can't be saved when the program ends to another folder, and saves it at the next start. */

import { chmod, lstat, mkdir, readdir, readFile, rm, stat, utimes } from 'node:fs/promises';
import { homedir, tmpdir } from 'node:os';
import { dirname, join, relative, sep } from 'node:path';
import { dataPath } from './folders.ts';
import { IS_TEST } from './testMode.ts';
import { UNSAVED_KINDS } from './unsaved.ts';
import { type UnsavedFile, writeWhole } from './wholeFile.ts';

/** Folders for the copies, the best first. Tests use their own, and never touch the user's. */
function places(): string[] {
  if (IS_TEST) return [`${dataPath()}-unsaved`];
  return [homedir(), tmpdir()].map((folder) => join(folder, 'Qirvane unsaved'));
}

/** Makes a folder that only this user can read; fails when one of that name belongs to somebody else. */
async function createPrivateFolder(place: string): Promise<void> {
  await mkdir(place, { recursive: true });
  await chmod(place, 0o700);
}

/** Writes a copy to the first folder that takes it, and returns its path; null when none does. */
export async function rescue({ path, content }: UnsavedFile): Promise<string | null> {
  for (const place of places()) {
    const copy = join(place, relative(dataPath(), path));
    try {
      await createPrivateFolder(place);
      await writeWhole(copy, content);
      await keepTime(copy, path);
      return copy;
    } catch (error) {
      console.error(error);
    }
  }
  return null;
}

/**
 * Sets a copy's time to that of the file that it will replace: the clock may have been set back since that was saved.
 */
async function keepTime(copy: string, path: string): Promise<void> {
  const saved = await stat(path).catch(() => null);
  if (saved) await utimes(copy, saved.mtime, saved.mtime);
}

/** Deletes a file's copies, once it is saved or the user has given it up. */
export async function dropRescued({ path }: UnsavedFile): Promise<void> {
  for (const place of places()) {
    await rm(join(place, relative(dataPath(), path)), { force: true }).catch(() => {});
    await removeIfEmpty(place);
  }
}

/** Saves the copies of the last run. This has to be done before the window asks which project to open. */
export async function takeBackRescued(): Promise<void> {
  for (const place of places()) {
    for (const copy of await waitingIn(place)) {
      await takeBack(place, copy).catch((error) => console.error(`${copy} could not be taken back:`, error));
    }
    await removeIfEmpty(place);
  }
}

async function waitingIn(place: string): Promise<string[]> {
  const entries = await readdir(place, { recursive: true, withFileTypes: true }).catch(() => []);
  const files = entries.filter((entry) => entry.isFile() && /\.(json|wav)$/.test(entry.name));
  return files.map(({ parentPath, name }) => join(parentPath, name));
}

/** Removes a folder that holds no copies any more. */
async function removeIfEmpty(place: string): Promise<void> {
  if ((await waitingIn(place)).length === 0) await rm(place, { recursive: true, force: true }).catch(() => {});
}

async function takeBack(place: string, copy: string): Promise<void> {
  const { uid, mtime, ctime } = await lstat(copy);
  // Other users may write to the folder for temporary files.
  if (uid !== (process.getuid?.() ?? 0)) return;
  const name = relative(place, copy);
  // Earlier versions only kept projects, without a folder.
  const path = dirname(name) === '.' ? dataPath('projects', name) : dataPath(name);
  const [folder = ''] = relative(dataPath(), path).split(sep);
  // It may have been saved after all, and changed since.
  const saved = await stat(path).catch(() => null);
  const isAsItWas = saved?.mtime.getTime() === mtime.getTime();
  if (!saved || isAsItWas || saved.mtime < ctime) await UNSAVED_KINDS[folder]?.takeBack(path, await readFile(copy));
  await rm(copy);
}
