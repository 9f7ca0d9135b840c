/**
 * The LUTs in the program's own folder, which the window shows as the user's LUTs: lists, imports, saves and deletes
 * them.
 */

import { mkdir, readdir, rename } from 'node:fs/promises';
import { basename, dirname, extname, join, resolve } from 'node:path';
import { parseLutFile } from '#shared/color/lutFiles.ts';
import type { ImportedLut, LutEntry } from '#shared/media.ts';
import { readAll } from '../drives.ts';
import { plainName } from '../files.ts';
import { errorCode, fileExists, inOrder, writeNew, writeWhole } from '../wholeFile.ts';
import { pickLuts, pickLutTarget } from '../window/dialogs.ts';
import { copyPath } from './copies.ts';
import { isLut, isOwnLut, lutEntry, ownLutFolder } from './files.ts';

export async function listLuts(): Promise<LutEntry[]> {
  const names = await readdir(ownLutFolder()).catch((error) => {
    if (errorCode(error) === 'ENOENT') return [];
    throw error;
  });
  return names
    .filter(isLut)
    .map((name) => lutEntry(join(ownLutFolder(), name)))
    .sort((a, b) => (a.name < b.name ? -1 : 1));
}

export async function importLuts(): Promise<ImportedLut[]> {
  const chosen: ImportedLut[] = [];
  for (const path of await pickLuts()) {
    const content = isLut(path) ? await readAll(path) : null;
    const holdsLut = content && parseLutFile(content.toString(), path);
    const extension = extname(path);
    if (holdsLut) chosen.push(await addLut(basename(path, extension), extension.toLowerCase(), content));
    else chosen.push({ path, name: basename(path), refused: true });
  }
  return chosen;
}

export function saveLut(name: string, text: string): Promise<LutEntry> {
  return addLut(name, '.cube', text);
}

export async function exportLut(name: string, text: string): Promise<string | null> {
  const path = await pickLutTarget(`${plainName(name, 'LUT')}.cube`);
  if (path) await writeWhole(path, text);
  return path;
}

/** Writes a LUT under the first free name: "Teal.cube", "Teal 2.cube", … */
async function addLut(name: string, extension: string, content: string | Uint8Array): Promise<LutEntry> {
  const base = plainName(name, 'LUT');
  for (let n = 1; ; n++) {
    const path = join(ownLutFolder(), `${base}${n > 1 ? ` ${n}` : ''}${extension}`);
    // A deleted LUT of that name may still be used by projects.
    if (await fileExists(copyPath(path))) continue;
    if (await writeNew(path, content)) return lutEntry(path);
  }
}

/** Moves a LUT from the own folder to the copies (copies.ts), where projects that use it still find it. */
export async function deleteLut(path: string): Promise<void> {
  if (!isOwnLut(path) || !isLut(path)) return;
  const file = join(ownLutFolder(), basename(resolve(path)));
  const copy = copyPath(file);
  await inOrder(file, async () => {
    await mkdir(dirname(copy), { recursive: true });
    await rename(file, copy).catch((error) => {
      if (errorCode(error) !== 'ENOENT') throw error;
    });
  });
}
