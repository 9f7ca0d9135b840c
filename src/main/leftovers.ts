/** What a killed program left half made goes at the next start. Exports may lie anywhere, so their folders are noted. */

import { readFile } from 'node:fs/promises';
import { askDrive } from './drives.ts';
import { dataPath } from './folders.ts';
import { inOrder, removeUnfinishedOnce, writeWhole } from './wholeFile.ts';

const listFile = () => dataPath('unfinished.json');

/** Where this can't be written, the next export to the folder clears it. */
export function noteExportFolder(folder: string): Promise<void> {
  return changeFolders((folders) => [...new Set([...folders, folder])]).catch(() => {});
}

export async function clearLeftovers(): Promise<void> {
  await removeUnfinishedOnce(dataPath('cache'));
  await changeFolders(async (folders) => {
    const areTidy = await Promise.all(folders.map(tidyThere));
    return folders.filter((_, i) => !areTidy[i]);
  });
}

/** Not on a drive that hangs: whoever goes there waits for as long as it does. */
async function tidyThere(folder: string): Promise<boolean> {
  const answers = await askDrive('exists', folder).then(
    () => true,
    () => false,
  );
  return answers && removeUnfinishedOnce(folder);
}

function changeFolders(next: (folders: string[]) => string[] | Promise<string[]>): Promise<void> {
  return inOrder('leftovers', async () => {
    const before = await readFolders();
    const after = await next(before);
    if (after.length !== before.length) await writeWhole(listFile(), JSON.stringify(after));
  });
}

async function readFolders(): Promise<string[]> {
  try {
    const list: unknown = JSON.parse(await readFile(listFile(), 'utf8'));
    return Array.isArray(list) ? list.filter((folder) => typeof folder === 'string') : [];
  } catch {
    return [];
  }
}
