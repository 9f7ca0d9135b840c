/** The folders that the user added to the LUT library. Their files stay where they are. */

import { readFile } from 'node:fs/promises';
import { isAbsolute, relative, resolve } from 'node:path';
import { list, parseJson, record, text } from '#shared/shape.ts';
import { dataPath } from '../folders.ts';
import { errorCode, inOrder, writeWhole } from '../wholeFile.ts';
import { pickFolders } from '../window/dialogs.ts';

const LIST = record<{ folders: string[] }>({ folders: list(text) }, {}, { folders: [] });

function listFile(): string {
  return dataPath('lut-folders.json');
}

export async function addedFolders(): Promise<string[]> {
  const json = await readFile(listFile(), 'utf8').catch((error) => {
    if (errorCode(error) === 'ENOENT') return '';
    throw error;
  });
  return LIST(parseJson(json), new Map())?.folders.filter(isAbsolute) ?? [];
}

/** Whether `path` is `folder` itself or lies in it. */
export function isWithin(path: string, folder: string): boolean {
  const way = relative(folder, path);
  return !isAbsolute(way) && !/^\.\.(?![^\\/])/.test(way);
}

function change(edit: (folders: string[]) => string[]): Promise<void> {
  return inOrder('the LUT folders', async () => {
    const folders = [...new Set(edit(await addedFolders()))];
    await writeWhole(listFile(), JSON.stringify({ folders }, null, 2));
  });
}

export async function pickLutFolders(): Promise<boolean> {
  const chosen = await pickFolders();
  if (chosen.length > 0) await change((folders) => [...folders, ...chosen]);
  return chosen.length > 0;
}

export function addLutFolderPath(folder: string): Promise<void> {
  return change((folders) => [...folders, resolve(folder)]);
}

/** Removes the added folder that is `folder` or contains it from the list. Its files stay. */
export function forgetLutFolder(folder: string): Promise<void> {
  return change((folders) => folders.filter((added) => !isWithin(folder, added)));
}
