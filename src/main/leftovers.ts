/** What a killed program left half made goes at the next start. Exports may lie anywhere, so their folders are noted. */

import { readFile } from 'node:fs/promises';
import { ask } from './drives.ts';
import { dataPath } from './folders.ts';
import { inOrder, tidyOnce, writeWhole } from './wholeFile.ts';

const noted = () => dataPath('unfinished.json');

/** Where this can't be written, the next export to the folder clears it. */
export function noteFolder(folder: string): Promise<void> {
  return change((folders) => [...new Set([...folders, folder])]).catch(() => {});
}

export async function clearLeftovers(): Promise<void> {
  await tidyOnce(dataPath('cache'));
  await change(async (folders) => {
    const areTidy = await Promise.all(folders.map(tidyThere));
    return folders.filter((_, i) => !areTidy[i]);
  });
}

/** Not on a drive that hangs: whoever goes there waits for as long as it does. */
async function tidyThere(folder: string): Promise<boolean> {
  const answers = await ask('exists', folder).then(
    () => true,
    () => false,
  );
  return answers && tidyOnce(folder);
}

function change(next: (folders: string[]) => string[] | Promise<string[]>): Promise<void> {
  return inOrder('leftovers', async () => {
    const before = await readNoted();
    const after = await next(before);
    if (after.length !== before.length) await writeWhole(noted(), JSON.stringify(after));
  });
}

async function readNoted(): Promise<string[]> {
  try {
    const list: unknown = JSON.parse(await readFile(noted(), 'utf8'));
    return Array.isArray(list) ? list.filter((folder) => typeof folder === 'string') : [];
  } catch {
    return [];
  }
}
