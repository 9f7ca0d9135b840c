/**
 * Opening and saving projects. A project counts as saved only when the host has written it, and it is never replaced
 * while it holds changes that could not be written.
 */

import { shallow } from 'zustand/vanilla/shallow';
import { createProject, evenDim, type Project, projectDuration } from '#shared/project.ts';
import { type LeftOut, readProject } from '#shared/projectFile.ts';
import { api, reasonOf } from './api.ts';
import { refreshLuts, scanLutLibrary } from './color/luts.ts';
import { type EditorState, get, isStillOpen, set, useStore } from './core.ts';
import { CLIP_STATE } from './fields/index.ts';
import { OPENING_FIELDS } from './fields/opening.ts';
import { VIEW_FIELDS } from './fields/view.ts';
import { prepareJson, projectJson } from './projectJson.ts';

const SAVE_DELAY = 700;
/** Between gestures no change stays unsaved for longer than this, in milliseconds, however quick the next ones come. */
const OLDEST_CHANGE = 2_000;
const RETRY_DELAY = 5_000;
/** The user is told about a save that takes longer than this, in milliseconds. */
const SLOW_SAVE = 4_000;
/** A project that was open for this long, in milliseconds, is opened by itself at the next start. */
const TRIAL = 10_000;

/** The project as it was last sent to the host, or received from it. */
let projectAtHost: Project | null = null;
/** Whether the host has written that one. */
let isWritten = true;
/** The project as it was opened, as long as its file holds what couldn't be read. */
let partlyRead: Project | null = null;
/** Whether a copy of that file has still to be kept. */
let keepOld = false;
let saving = Promise.resolve();
let timer: ReturnType<typeof setTimeout> | undefined;
/** When the oldest change was made that the host hasn't been sent. */
let changedAt: number | null = null;

function hasUnsaved(): boolean {
  const { ready, project } = get();
  return ready && project !== projectAtHost && !(partlyRead && isUntouched(project, partlyRead));
}

/**
 * Whether the user has changed nothing. What background jobs add to media items, such as pictures and peaks, doesn't
 * count.
 */
function isUntouched(project: Project, opened: Project): boolean {
  const content = (of: Project) => ({ ...of, updatedAt: 0, assets: Object.keys(of.assets).join() });
  return get().past.length === 0 && shallow(content(project), content(opened));
}

async function write(project: Project): Promise<void> {
  projectAtHost = project;
  isWritten = false;
  partlyRead = null;
  changedAt = null;
  const isFirst = keepOld;
  keepOld = false;
  const slow = setTimeout(set, SLOW_SAVE, { saveSlow: true });
  try {
    await api.saveProject({ id: project.id, json: projectJson(project), ...(isFirst && { keepOld: true }) });
  } catch (error) {
    keepOld ||= isFirst && isStillOpen(project);
    // If a later save has begun, only that one counts.
    if (projectAtHost === project) {
      projectAtHost = null;
      changedAt ??= Date.now();
      clearTimeout(timer);
      timer = setTimeout(autosave, RETRY_DELAY);
      set({ saveError: reasonOf(error) });
    }
    throw error;
  } finally {
    clearTimeout(slow);
    if (get().saveSlow) set({ saveSlow: false });
  }
  if (projectAtHost === project) isWritten = true;
  if (get().saveError) set({ saveError: null });
}

/** Saves the open project at once; rejects when it could not be written. */
export function saveNow(): Promise<void> {
  clearTimeout(timer);
  if (hasUnsaved()) saving = write(get().project);
  return saving;
}

/** Saves without rejecting: a failure is put into `saveError`, and another try follows. */
export function saveQuietly(): void {
  saveNow().catch(() => {});
}

/**
 * For a page that is about to close: sends again what the host hasn't confirmed yet. A window that can still do this
 * hasn't crashed, and its project is safe to open.
 */
export function leavePage(): void {
  const { ready, project } = get();
  if (hasUnsaved() || !isWritten) write(project).catch(() => {});
  if (ready) api.projectStands(project.id);
}

/** Saves until nothing is left to save; false when that fails. */
async function saveAll(): Promise<boolean> {
  try {
    do await saveNow();
    while (hasUnsaved());
    return true;
  } catch {
    return false;
  }
}

/** Saves unless a gesture is running, whose end starts the wait again. */
function autosave(): void {
  if (!get().gesture) saveQuietly();
}

function scheduleSave(state: EditorState, before: EditorState): void {
  const moved = state.project !== before.project || state.playhead !== before.playhead;
  if (!moved && state.ready === before.ready && state.gesture === before.gesture) return;
  if (!hasUnsaved()) return;
  changedAt ??= Date.now();
  clearTimeout(timer);
  timer = setTimeout(autosave, Math.min(SAVE_DELAY, Math.max(0, changedAt + OLDEST_CHANGE - Date.now())));
  if (!state.gesture) prepareJson(state.project);
}

/** From now on the open project saves itself. */
export function startAutosave(): void {
  useStore.subscribe(scheduleSave);
}

/** A long film is opened at a zoom at which it fits into this many pixels. */
const WHOLE_FILM = 1000;

function show(project: Project, leftOut: LeftOut[] = []): void {
  const pps = Math.min(VIEW_FIELDS.pps, WHOLE_FILM / projectDuration(project));
  const fresh = { past: [], future: [], gesture: null, playhead: 0, arriving: [], pps };
  set({ ...CLIP_STATE, ...OPENING_FIELDS, ...fresh, project, leftOut });
}

let trial: ReturnType<typeof setTimeout> | undefined;

/** Shows a project as the host has it. Its file is left as it is until there is something to save. */
function showStored(stored: unknown, isUnsaved: boolean): void {
  const { project, leftOut } = readProject(stored, get().lang);
  projectAtHost = isUnsaved ? null : project;
  isWritten = true;
  partlyRead = leftOut.length > 0 ? project : null;
  keepOld = partlyRead !== null;
  show(project, leftOut);
  clearTimeout(trial);
  trial = setTimeout(() => api.projectStands(project.id), TRIAL);
}

/** Counts the requests for another project: the last one wins. */
let projectRequests = 0;

/**
 * Opens a saved project once the open one is written. False, with nothing changed, when the host has no such project
 * or the open one can't be saved; `discard` gives up changes that can't be saved.
 */
export async function openProject(id: string, discard = false): Promise<boolean> {
  const turn = ++projectRequests;
  let stored: unknown;
  let isUnsaved: boolean;
  let saved: boolean;
  do {
    saved = await saveAll();
    if (!saved && !discard) return false;
    [stored, isUnsaved] = await Promise.all([api.loadProject(id), api.isUnsaved(id)]);
  } while (saved && turn === projectRequests && hasUnsaved());
  if (!stored || turn !== projectRequests) return false;
  showStored(stored, isUnsaved);
  set({ projectsOpen: false, saveError: null });
  return true;
}

type NewProject = { name?: string; width?: number; height?: number; fps?: number };

/** Starts an empty project once the open one is written; false when that fails, unless `discard` gives it up. */
export async function startNewProject(options: NewProject = {}, discard = false): Promise<boolean> {
  const turn = ++projectRequests;
  if ((!(await saveAll()) && !discard) || turn !== projectRequests) return false;
  const project = createProject(options.name, get().lang);
  if (options.width && options.height) {
    project.width = evenDim(options.width);
    project.height = evenDim(options.height);
    project.fixedSize = true;
  }
  if (options.fps) project.fps = options.fps;
  keepOld = false;
  show(project);
  set({ projectsOpen: false, newProjectOpen: false, saveError: null });
  return true;
}

/** Shows an empty project, which needs no saving. The window begins with it. */
export function openEmpty(): void {
  projectAtHost = createProject('', get().lang);
  show(projectAtHost);
}

type LastProject = { id: string | null; doubted: boolean };

/** Which project was open last time, and whether the window crashed with it. */
export async function lastProject(): Promise<LastProject> {
  const id = await api.lastProjectId().catch(() => null);
  return { id, doubted: id !== null && (await api.isDoubted(id).catch(() => false)) };
}

/** Opens the project of last time when the window starts, if there is one and the window didn't crash with it. */
export async function boot(last: Promise<LastProject>): Promise<void> {
  const { id, doubted } = await last;
  const opened = id === null || doubted || (await openProject(id).catch(() => false));
  set({ ready: true, doubted: doubted ? id : null, damaged: opened ? null : id });
  // The library can be searched for again; until then it is empty.
  Promise.all([refreshLuts(), scanLutLibrary()]).catch(() => {});
}
