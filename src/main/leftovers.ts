/**
 * Deletes the unfinished files of a program that was killed, at the next start. Exports can be in any folder, so these
 * are listed.
 */

import { askDrive } from './drives.ts';
import { dataPath } from './folders.ts';
import { inOrder, readJson, removeUnfinishedOnce, writeWhole } from './wholeFile.ts';

const listFile = () => dataPath('unfinished.json');

/** If the list can't be written, the next export to the folder cleans it up. */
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

/** Skips a drive that hangs, since reading its folder would block. */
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
  const list = await readJson(listFile());
  return Array.isArray(list) ? list.filter((folder) => typeof folder === 'string') : [];
}
