/** Downloads that no project waits for any more: it was deleted, or the program was killed before it was saved. */

import { readdir, readFile } from 'node:fs/promises';
import { dataPath } from '../folders.ts';
import { deleteProject } from '../projects.ts';
import { unfinishedDownloads } from './cloudPaths.ts';
import { cloudState, dropDownloads } from './downloads.ts';

function namesPath(project: string, path: string): boolean {
  return project.includes(JSON.stringify(path));
}

/** Ends those of the downloads that no project's file names. */
async function dropUnnamed(paths: string[]): Promise<void> {
  let unnamed = paths;
  for (const file of await readdir(dataPath('projects')).catch(() => [])) {
    if (unnamed.length === 0) return;
    if (!file.endsWith('.json')) continue;
    const project = await readFile(dataPath('projects', file), 'utf8').catch(() => null);
    // It may name them all.
    if (project === null) return;
    unnamed = unnamed.filter((path) => !namesPath(project, path));
  }
  await dropDownloads(unnamed);
}

/** Removes what earlier runs have left. */
export async function clearUnwantedDownloads(): Promise<void> {
  await dropUnnamed(await unfinishedDownloads());
}

/** Deletes a project, and with it the downloads that only it was waiting for. */
export async function deleteWithDownloads(id: string): Promise<void> {
  const project = await readFile(dataPath('projects', `${id}.json`), 'utf8').catch(() => '');
  await deleteProject(id);
  const begun = new Set([...(await unfinishedDownloads()), ...cloudState().map(({ path }) => path)]);
  await dropUnnamed([...begun].filter((path) => namesPath(project, path)));
}
