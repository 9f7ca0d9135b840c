/** The program's own LUT folder, which the window shows as the user's LUTs. */

import { mkdir, readdir, rename } from 'node:fs/promises';
import { basename, dirname, extname, join, resolve } from 'node:path';
import { parseLutFile } from '#shared/color/lutFiles.ts';
import type { ImportedLut, LutEntry } from '#shared/media.ts';
import { readAll } from '../drives.ts';
import { plainName } from '../files.ts';
import { codeOf, fileExists, inOrder, writeNew, writeWhole } from '../wholeFile.ts';
import { pickLuts, pickLutTarget } from '../window/dialogs.ts';
import { copyPath } from './copies.ts';
import { entry, isLut, isOwn, ownFolder } from './files.ts';

export async function listLuts(): Promise<LutEntry[]> {
  const names = await readdir(ownFolder()).catch((error) => {
    if (codeOf(error) === 'ENOENT') return [];
    throw error;
  });
  return names
    .filter(isLut)
    .map((name) => entry(join(ownFolder(), name)))
    .sort((a, b) => (a.name < b.name ? -1 : 1));
}

export async function importLuts(): Promise<ImportedLut[]> {
  const chosen: ImportedLut[] = [];
  for (const path of await pickLuts()) {
    const content = isLut(path) ? await readAll(path) : null;
    const holdsLut = content && parseLutFile(content.toString(), path);
    const extension = extname(path);
    if (holdsLut) chosen.push(await add(basename(path, extension), extension.toLowerCase(), content));
    else chosen.push({ path, name: basename(path), refused: true });
  }
  return chosen;
}

export function saveLut(name: string, text: string): Promise<LutEntry> {
  return add(name, '.cube', text);
}

export async function exportLut(name: string, text: string): Promise<string | null> {
  const path = await pickLutTarget(`${plainName(name, 'LUT')}.cube`);
  if (path) await writeWhole(path, text);
  return path;
}

/** Writes a LUT under the first free name: "Teal.cube", "Teal 2.cube", … */
async function add(name: string, extension: string, content: string | Uint8Array): Promise<LutEntry> {
  const base = plainName(name, 'LUT');
  for (let n = 1; ; n++) {
    const path = join(ownFolder(), `${base}${n > 1 ? ` ${n}` : ''}${extension}`);
    // Projects still show the deleted LUT of that name.
    if (await fileExists(copyPath(path))) continue;
    if (await writeNew(path, content)) return entry(path);
  }
}

/** Takes a LUT out of the own folder. The projects that use it go on with the file among the copies. */
export async function deleteLut(path: string): Promise<void> {
  if (!isOwn(path) || !isLut(path)) return;
  const file = join(ownFolder(), basename(resolve(path)));
  const copy = copyPath(file);
  await inOrder(file, async () => {
    await mkdir(dirname(copy), { recursive: true });
    await rename(file, copy).catch((error) => {
      if (codeOf(error) !== 'ENOENT') throw error;
    });
  });
}
