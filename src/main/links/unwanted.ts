/** Drops downloads that no project needs: it was deleted, or the program was killed before it was saved. */

import { readdir, readFile } from 'node:fs/promises';
import { dataPath } from '../folders.ts';
import { deleteProject } from '../projects.ts';
import { unfinishedDownloads } from './cloudPaths.ts';
import { cloudState, dropDownloads } from './downloads.ts';

function namesPath(project: string, path: string): boolean {
  return project.includes(JSON.stringify(path));
}

/** Drops the downloads whose paths stand in no project's file. */
async function dropUnnamed(paths: string[]): Promise<void> {
  let unnamed = paths;
  for (const file of await readdir(dataPath('projects')).catch(() => [])) {
    if (unnamed.length === 0) return;
    if (!file.endsWith('.json')) continue;
    const project = await readFile(dataPath('projects', file), 'utf8').catch(() => null);
    // A project that can't be read may need all of them.
    if (project === null) return;
    unnamed = unnamed.filter((path) => !namesPath(project, path));
  }
  await dropDownloads(unnamed);
}

/** Drops unwanted downloads of earlier runs. */
export async function clearUnwantedDownloads(): Promise<void> {
  await dropUnnamed(await unfinishedDownloads());
}

/** Deletes a project, and the downloads that only this project needs. */
export async function deleteWithDownloads(id: string): Promise<void> {
  const project = await readFile(dataPath('projects', `${id}.json`), 'utf8').catch(() => '');
  await deleteProject(id);
  const begun = new Set([...(await unfinishedDownloads()), ...cloudState().map(({ path }) => path)]);
  await dropUnnamed([...begun].filter((path) => namesPath(project, path)));
}
