/** A project that its own folder doesn't take when the program ends: it waits elsewhere for the next start. */

import { lstat, readdir, readFile, rm, rmdir } from 'node:fs/promises';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import type { WrittenProject } from '#shared/bridge.ts';
import { dataPath } from './folders.ts';
import { listProjects, saveProject } from './projects.ts';
import { IS_TEST } from './testMode.ts';
import { writeWhole } from './wholeFile.ts';

/** The best place first. A test has one of its own, so that it never meets the user's. */
function places(): string[] {
  if (IS_TEST) return [`${dataPath()}-unsaved`];
  return [homedir(), tmpdir()].map((folder) => join(folder, 'Qirvane unsaved'));
}

/** Writes a project to the first place that takes it, and gives its path; null when none does. */
export async function rescue({ id, json }: WrittenProject): Promise<string | null> {
  for (const place of places()) {
    const path = join(place, `${id}.json`);
    const reason = await writeWhole(path, json).catch(String);
    if (!reason) return path;
    console.error(reason);
  }
  return null;
}

/** The project is safe, or its user has given it up. */
export async function dropRescued(id: string): Promise<void> {
  for (const place of places()) {
    await rm(join(place, `${id}.json`), { force: true }).catch(() => {});
    await leave(place);
  }
}

/** Takes back what waits from the last run, before the window asks which project to open. */
export async function takeBackRescued(): Promise<void> {
  for (const place of places()) {
    const names = await readdir(place).catch(() => []);
    for (const name of names.filter((name) => name.endsWith('.json'))) {
      const path = join(place, name);
      await takeBack(path).catch((error) => console.error(`${path} could not be taken back:`, error));
    }
    await leave(place);
  }
}

/** Removes a place once nothing waits there. */
function leave(place: string): Promise<void> {
  return rmdir(place).catch(() => {});
}

async function takeBack(path: string): Promise<void> {
  // Others may write to the folder for passing files.
  if ((await lstat(path)).uid !== (process.getuid?.() ?? 0)) return;
  const json = await readFile(path);
  const { id, updatedAt } = JSON.parse(json.toString());
  // It may have been saved after all, and changed since.
  const stored = (await listProjects()).find((project) => project.id === id);
  if (!stored || stored.updatedAt < updatedAt) await saveProject({ id, json });
  await rm(path);
}
