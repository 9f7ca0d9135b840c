/** Work that its own folder refuses when the program ends: it waits elsewhere for the next start. */

import { chmod, lstat, mkdir, readdir, readFile, rm, stat, utimes } from 'node:fs/promises';
import { homedir, tmpdir } from 'node:os';
import { dirname, join, relative, sep } from 'node:path';
import { dataPath } from './folders.ts';
import { IS_TEST } from './testMode.ts';
import { UNSAVED_KINDS } from './unsaved.ts';
import { type UnsavedFile, writeWhole } from './wholeFile.ts';

/** The best place first. A test has one of its own, so that it never meets the user's. */
function places(): string[] {
  if (IS_TEST) return [`${dataPath()}-unsaved`];
  return [homedir(), tmpdir()].map((folder) => join(folder, 'Qirvane unsaved'));
}

/** Makes a place that nobody else can look into; fails where one of that name is somebody else's. */
async function createPrivateFolder(place: string): Promise<void> {
  await mkdir(place, { recursive: true });
  await chmod(place, 0o700);
}

/** Writes a file to the first place that takes it, and gives its path there; null when none does. */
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

/** Gives a copy the time of the file that it is to replace: the clock may have been set back since that was saved. */
async function keepTime(copy: string, path: string): Promise<void> {
  const saved = await stat(path).catch(() => null);
  if (saved) await utimes(copy, saved.mtime, saved.mtime);
}

/** The file is safe, or its user has given it up. */
export async function dropRescued({ path }: UnsavedFile): Promise<void> {
  for (const place of places()) {
    await rm(join(place, relative(dataPath(), path)), { force: true }).catch(() => {});
    await removeIfEmpty(place);
  }
}

/** Takes back what waits from the last run, before the window asks which project to open. */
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

/** Removes a place once nothing waits there. */
async function removeIfEmpty(place: string): Promise<void> {
  if ((await waitingIn(place)).length === 0) await rm(place, { recursive: true, force: true }).catch(() => {});
}

async function takeBack(place: string, copy: string): Promise<void> {
  const { uid, mtime, ctime } = await lstat(copy);
  // Others may write to the folder for passing files.
  if (uid !== (process.getuid?.() ?? 0)) return;
  const name = relative(place, copy);
  // Earlier versions kept projects alone.
  const path = dirname(name) === '.' ? dataPath('projects', name) : dataPath(name);
  const [folder = ''] = relative(dataPath(), path).split(sep);
  // It may have been saved after all, and changed since.
  const saved = await stat(path).catch(() => null);
  const isAsItWas = saved?.mtime.getTime() === mtime.getTime();
  if (!saved || isAsItWas || saved.mtime < ctime) await UNSAVED_KINDS[folder]?.takeBack(path, await readFile(copy));
  await rm(copy);
}
