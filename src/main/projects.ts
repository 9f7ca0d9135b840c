/** Loads, saves, lists and deletes projects, one file each, and remembers which one to open at the next start. */

import { randomUUID } from 'node:crypto';
import { copyFile, readdir, rm, stat } from 'node:fs/promises';
import { setTimeout as pause } from 'node:timers/promises';
import type { WrittenProject } from '#shared/bridge.ts';
import type { ProjectSummary } from '#shared/media.ts';
import { projectDuration } from '#shared/project.ts';
import { readProject } from '#shared/projectFile.ts';
import { isRecord } from '#shared/shape.ts';
import { askDrive } from './drives.ts';
import { dataPath } from './folders.ts';
import { updateMovedPaths } from './movedPaths.ts';
import { fileExists, inOrder, readJson, type UnsavedFile, writeWhole } from './wholeFile.ts';

/** The key for `inOrder`: everything that changes projects runs in the order in which it was asked for. */
const CHANGES = 'projects';

/** The end of the name of a damaged project's copy. */
const DAMAGED_COPY = /-damaged-\d+$/;

/** The project that couldn't be saved last time. */
let unsavedSave: WrittenProject | null = null;

/** A project as it is in its file. The window checks its records, and leaves out what it can't use. */
type StoredProject = Record<string, unknown> & {
  id: string;
  assets: Record<string, unknown>;
  clips: Record<string, unknown>;
};

/** What "state.json" holds. */
type State = {
  lastProjectId: string;
  /** The window crashed with that project, or hasn't shown yet that it can open it. */
  doubted: boolean;
};

/** The project that the window has opened well in this run, even if "state.json" couldn't be written. */
let provenProjectId: string | null = null;

const summaries = new Map<string, { time: number; row: ProjectSummary | null }>();

/** Ids are used as names of files and folders, so they may only have these characters. */
export function isProjectId(id: string): boolean {
  return /^[\w-]+$/.test(id);
}

function projectFile(id: string): string {
  if (!isProjectId(id)) throw new Error(`“${id}” can’t be a project’s id`);
  return projectFileNamed(id);
}

/** Less strict than `isProjectId`: copies that people made by hand can have any name. */
function isFileName(name: string): boolean {
  return !/[\\/]/.test(name);
}

function projectFileNamed(name: string): string {
  return dataPath('projects', `${name}.json`);
}

/** Whether the project's last changes are not in its file yet. */
export function isUnsaved(id: string): boolean {
  return unsavedSave?.id === id;
}

export function unsavedProject(): UnsavedFile[] {
  return unsavedSave ? [{ path: projectFile(unsavedSave.id), content: unsavedSave.json, save: saveAgain }] : [];
}

export function saveProject(project: WrittenProject): Promise<void> {
  return inOrder(CHANGES, () => write(project));
}

/** Tries the failed save once more, unless a later one has succeeded. */
function saveAgain(): Promise<void> {
  return inOrder(CHANGES, async () => {
    if (unsavedSave) await write(unsavedSave);
  });
}

async function write(project: WrittenProject): Promise<void> {
  const file = projectFile(project.id);
  try {
    if (project.keepOld && (await fileExists(file))) {
      await copyFile(file, dataPath('projects', `${project.id}-damaged-${Date.now()}.json`));
      delete project.keepOld;
    }
    await writeWhole(file, project.json);
    unsavedSave = null;
  } catch (error) {
    unsavedSave = project;
    throw error;
  }
  await writeState({ lastProjectId: project.id, doubted: false });
}

/** How long opening a project waits for its media files, in milliseconds. The window checks them again later. */
const LONGEST_LOOK = 1000;

/** Returns what the project's file holds, and marks media files that are missing; null when it can't be read. */
export function loadProject(id: string): Promise<StoredProject | null> {
  return inOrder(CHANGES, async () => {
    const project = await readStored(id);
    if (!project) return null;
    // The window only opens another project once the user has given up changes that can't be saved.
    if (!isUnsaved(id)) unsavedSave = null;
    updateMovedPaths(project);
    const assets = Object.values(project.assets).filter(isRecord);
    // A project also opens from a full disk.
    const noted = writeState({ lastProjectId: project.id, doubted: true }).catch(() => {});
    const marked = Promise.all(assets.map(markMissing));
    await Promise.all([noted, Promise.race([marked, pause(LONGEST_LOOK)])]);
    return project;
  });
}

export async function deleteProject(id: string): Promise<void> {
  if (!isFileName(id)) return;
  await inOrder(CHANGES, async () => {
    await rm(projectFileNamed(id), { force: true });
    // Otherwise its last changes would be saved at the program's end, and the project would be back.
    if (isUnsaved(id)) unsavedSave = null;
  });
}

/** Every project that can be read, the one changed last first. */
export async function listProjects(): Promise<ProjectSummary[]> {
  const rows: ProjectSummary[] = [];
  for (const name of await storedNames()) {
    const row = await summaryOf(name);
    if (row) rows.push(row);
  }
  return rows.sort((a, b) => b.updatedAt - a.updatedAt);
}

/** Large projects take long to read, so their summaries are kept until the file changes. */
async function summaryOf(name: string): Promise<ProjectSummary | null> {
  const file = projectFileNamed(name);
  const time = await changedAt(file);
  const known = summaries.get(file);
  if (known?.time === time) return known.row;
  const stored = await readStored(name);
  const row = stored && { ...summaryFrom(stored, time), id: name };
  summaries.set(file, { time, row });
  return row;
}

/** A project without a valid time gets that of its file. */
function summaryFrom(stored: StoredProject, fileTime: number): Omit<ProjectSummary, 'id'> {
  const { updatedAt } = stored;
  const { project } = readProject(stored);
  return {
    name: project.name,
    updatedAt: typeof updatedAt === 'number' && new Date(updatedAt).getTime() ? updatedAt : fileTime,
    duration: projectDuration(project),
  };
}

/** The project that was open last, or the newest one if that is gone. */
export async function lastProjectId(): Promise<string | null> {
  if (unsavedSave) return unsavedSave.id;
  const id = (await readState())?.lastProjectId;
  if (id && (await fileExists(projectFile(id)))) return id;
  let newest: { name: string; time: number } | null = null;
  for (const name of await storedNames()) {
    const time = await changedAt(projectFileNamed(name));
    if (!newest || time > newest.time) newest = { name, time };
  }
  return newest?.name ?? null;
}

/**
 * Whether the window may have crashed because of that project. It then isn't opened at the start until the user asks
 * for it.
 */
export async function isDoubted(id: string): Promise<boolean> {
  const state = await readState();
  return state?.lastProjectId === id && state.doubted && provenProjectId !== id;
}

/** The window calls this once it has opened the project without a crash. */
export function projectStands(id: string): Promise<void> {
  provenProjectId = id;
  return inOrder(CHANGES, async () => {
    const state = await readState();
    if (state?.lastProjectId === id) await writeState({ ...state, doubted: false });
  });
}

/** After a crash of the window: `doubted` leaves the last project closed when the page is loaded again. */
export function doubtLastProject(doubted: boolean): Promise<void> {
  if (doubted) provenProjectId = null;
  return inOrder(CHANGES, async () => {
    const state = await readState();
    if (state) await writeState({ ...state, doubted });
  });
}

async function readState(): Promise<State | null> {
  const state = await readJson(dataPath('state.json'));
  if (!isRecord(state) || typeof state.lastProjectId !== 'string' || !isProjectId(state.lastProjectId)) return null;
  return { lastProjectId: state.lastProjectId, doubted: state.doubted === true };
}

async function writeState(state: State): Promise<void> {
  const before = await readState();
  if (before?.lastProjectId === state.lastProjectId && before.doubted === state.doubted) return;
  await writeWhole(dataPath('state.json'), JSON.stringify(state));
}

/** Milliseconds since the epoch; 0 for a file that is gone. */
async function changedAt(file: string): Promise<number> {
  return (await stat(file).catch(() => null))?.mtimeMs ?? 0;
}

async function storedNames(): Promise<string[]> {
  const files = await readdir(dataPath('projects')).catch(() => []);
  return files
    .filter((file) => file.endsWith('.json'))
    .map((file) => file.slice(0, -'.json'.length))
    .filter((name) => !DAMAGED_COPY.test(name));
}

async function readStored(name: string): Promise<StoredProject | null> {
  const unsaved = unsavedSave?.id === name ? JSON.parse(new TextDecoder().decode(unsavedSave.json)) : null;
  const stored = unsaved ?? (isFileName(name) ? await readJson(projectFileNamed(name)) : null);
  if (!isStoredProject(stored)) return null;
  return stored.id === name ? stored : asOwnProject(stored, name);
}

/**
 * A file whose name isn't its project's id was copied by hand. It opens as a new project, and the file stays as it is.
 */
function asOwnProject(stored: StoredProject, name: string): StoredProject {
  const own = typeof stored.name === 'string' ? stored.name : '';
  return { ...stored, id: randomUUID(), name: name.replace(stored.id, () => own) };
}

function isStoredProject(value: unknown): value is StoredProject {
  return isRecord(value) && isRecord(value.assets) && isRecord(value.clips);
}

async function markMissing(asset: Record<string, unknown>): Promise<void> {
  await Promise.all([markFile(asset), dropMissing(asset.mattes), dropMissing(asset.tracks), dropPictures(asset)]);
}

async function markFile(asset: Record<string, unknown>): Promise<void> {
  const gone = await isGone(asset.path).catch(() => null);
  // A file that is still being downloaded from a shared link isn't missing.
  if (gone !== null) asset.missing = gone && !asset.cloud;
}

/** Pictures and waveforms that are gone are taken out, and the window asks for new ones. */
async function dropPictures(asset: Record<string, unknown>): Promise<void> {
  if ((await isGone(asset.thumb)) || (await isGone(pathIn(asset.strip)))) {
    delete asset.thumb;
    delete asset.strip;
  }
  if (await isGone(pathIn(asset.peaks))) delete asset.peaks;
}

async function dropMissing(files: unknown): Promise<void> {
  if (!isRecord(files)) return;
  for (const [name, file] of Object.entries(files)) if (await isGone(pathIn(file))) delete files[name];
}

function pathIn(file: unknown): unknown {
  return isRecord(file) ? file.path : undefined;
}

async function isGone(path: unknown): Promise<boolean> {
  return typeof path === 'string' && !(await askDrive('exists', path));
}
