/** The projects on disk, one file each, and which of them to reopen. */

import { readdir, readFile, rm, stat } from 'node:fs/promises';
import type { ProjectSummary } from '#shared/media.ts';
import { type Asset, type Project, projectDuration } from '#shared/project.ts';
import { dataPath } from './folders.ts';
import { fileExists, inOrder, writeWhole } from './wholeFile.ts';

/** The key under which everything that changes projects runs in the order asked. */
const CHANGES = 'projects';

/** The last save, when it failed. */
let failed: { project: Project; reason: string } | null = null;

const summaries = new Map<string, { time: number; row: ProjectSummary | null }>();

/** Ids become names of files and folders. */
export function isProjectId(id: string): boolean {
  return /^[\w-]+$/.test(id);
}

function projectFile(id: string): string {
  if (!isProjectId(id)) throw new Error(`“${id}” can’t be a project’s id`);
  return dataPath('projects', `${id}.json`);
}

export function failedSave(): typeof failed {
  return failed;
}

export function saveProject(project: Project): Promise<void> {
  return inOrder(CHANGES, async () => {
    try {
      await writeWhole(projectFile(project.id), JSON.stringify(project));
      failed = null;
    } catch (error) {
      failed = { project, reason: error instanceof Error ? error.message : String(error) };
      throw error;
    }
    if ((await savedLast()) === project.id) return;
    await writeWhole(dataPath('state.json'), JSON.stringify({ lastProjectId: project.id }));
  });
}

/** The project as its last save left it, with the files marked that are gone; null when it can't be read. */
export async function loadProject(id: string): Promise<Project | null> {
  const project = await inOrder(CHANGES, () => readProject(id));
  if (!project) return null;
  await Promise.all(Object.values(project.assets).map(markMissing));
  return project;
}

export async function deleteProject(id: string): Promise<void> {
  if (isProjectId(id)) await inOrder(CHANGES, () => rm(projectFile(id), { force: true }));
}

/** Every project that can be read, the one changed last first. */
export async function listProjects(): Promise<ProjectSummary[]> {
  const rows: ProjectSummary[] = [];
  for (const id of await storedIds()) {
    const row = await summaryOf(id);
    if (row) rows.push(row);
  }
  return rows.sort((a, b) => b.updatedAt - a.updatedAt);
}

/** Large projects take long to read, so a row is kept until its file changes. */
async function summaryOf(id: string): Promise<ProjectSummary | null> {
  const file = projectFile(id);
  const time = await changedAt(file);
  const known = summaries.get(file);
  if (known?.time === time) return known.row;
  const project = await readProject(id);
  const row = project && {
    id,
    name: project.name,
    updatedAt: project.updatedAt ?? 0,
    duration: projectDuration(project),
  };
  summaries.set(file, { time, row });
  return row;
}

/** The project saved last, or the newest one left when that is gone. */
export async function lastProjectId(): Promise<string | null> {
  const id = await savedLast();
  if (id && (await fileExists(projectFile(id)))) return id;
  let newest: { id: string; time: number } | null = null;
  for (const id of await storedIds()) {
    const time = await changedAt(projectFile(id));
    if (!newest || time > newest.time) newest = { id, time };
  }
  return newest?.id ?? null;
}

async function savedLast(): Promise<string | null> {
  const state = await readJson(dataPath('state.json'));
  return isRecord(state) && typeof state.lastProjectId === 'string' && isProjectId(state.lastProjectId)
    ? state.lastProjectId
    : null;
}

/** Milliseconds since the epoch; 0 for a file that is gone. */
async function changedAt(file: string): Promise<number> {
  return (await stat(file).catch(() => null))?.mtimeMs ?? 0;
}

async function storedIds(): Promise<string[]> {
  const names = await readdir(dataPath('projects')).catch(() => []);
  return names
    .filter((name) => name.endsWith('.json'))
    .map((name) => name.slice(0, -'.json'.length))
    .filter(isProjectId);
}

async function readProject(id: string): Promise<Project | null> {
  const project = isProjectId(id) ? await readJson(projectFile(id)) : null;
  return isProject(project) && project.id === id ? project : null;
}

async function readJson(path: string): Promise<unknown> {
  try {
    return JSON.parse(await readFile(path, 'utf8'));
  } catch {
    return null;
  }
}

/** Checks what the host itself uses; the window brings older files into their present form. */
function isProject(value: unknown): value is Project {
  const holdsRecords = (part: unknown) => isRecord(part) && Object.values(part).every(isRecord);
  return isRecord(value) && holdsRecords(value.assets) && holdsRecords(value.clips);
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null;
}

async function markMissing(asset: Asset): Promise<void> {
  const [found] = await Promise.all([fileExists(asset.path), dropMissing(asset.mattes), dropMissing(asset.tracks)]);
  // A file that still comes down from a shared link is on its way, not missing.
  asset.missing = !found && !asset.cloud;

  // The window asks again for what isn't named here.
  const lost = async (path?: string) => path !== undefined && !(await fileExists(path));
  if ((await lost(asset.thumb)) || (await lost(asset.strip?.path))) {
    delete asset.thumb;
    delete asset.strip;
  }
  if (await lost(asset.peaks?.path)) delete asset.peaks;
}

async function dropMissing(files: Record<string, { path: string }> = {}): Promise<void> {
  for (const [name, file] of Object.entries(files)) {
    if (!(await fileExists(file.path))) delete files[name];
  }
}
