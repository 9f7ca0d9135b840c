/**
 * How the open project comes from the host and goes back to it. A project counts as saved only when the host has
 * written it, and it is never replaced while it holds changes that could not be written.
 */

import { createProject, evenDim, type Project } from '#shared/project.ts';
import { withSequences } from '#shared/sequences.ts';
import { api } from './api.ts';
import { CLIP_STATE, type EditorState, edit, get, set, useStore } from './core.ts';

const SAVE_DELAY = 700;
/** Unsaved changes are never older than this, in milliseconds. */
const OLDEST_CHANGE = 30_000;
const RETRY_DELAY = 5_000;

/** The empty project the window starts with; it is not written until something is in it. */
const blankId = get().project.id;
let lastSaved: Project | null = null;
let timer: ReturnType<typeof setTimeout> | undefined;
let changedAt: number | null = null;

function hasUnsaved(): boolean {
  const { ready, project } = get();
  if (!ready || project === lastSaved) return false;
  return project.id !== blankId || Object.keys(project.assets).length > 0 || Object.keys(project.clips).length > 0;
}

/** Saves the open project at once; rejects when it could not be written. */
export async function saveNow(): Promise<void> {
  clearTimeout(timer);
  if (!hasUnsaved()) return;
  const { project } = get();
  changedAt = null;
  try {
    await api.saveProject(project);
  } catch (error) {
    set({ saveError: error instanceof Error ? error.message : String(error) });
    changedAt ??= Date.now();
    clearTimeout(timer);
    timer = setTimeout(saveQuietly, RETRY_DELAY);
    throw error;
  }
  lastSaved = project;
  if (get().saveError) set({ saveError: null });
}

/** The failure is in `saveError`, and another try follows. */
export function saveQuietly(): void {
  saveNow().catch(() => {});
}

/** Saves until nothing is left to save; false when that fails. */
async function saveAll(): Promise<boolean> {
  try {
    while (hasUnsaved()) await saveNow();
    return true;
  } catch {
    return false;
  }
}

function scheduleSave(state: EditorState, before: EditorState): void {
  const moved = state.project !== before.project || state.playhead !== before.playhead;
  if (!moved && state.ready === before.ready && state.gesture === before.gesture) return;
  if (!hasUnsaved()) return;
  clearTimeout(timer);
  if (state.gesture) return;
  changedAt ??= Date.now();
  timer = setTimeout(saveQuietly, Math.min(SAVE_DELAY, Math.max(0, changedAt + OLDEST_CHANGE - Date.now())));
}

useStore.subscribe(scheduleSave);

function show(project: Project): void {
  set({ ...CLIP_STATE, project, past: [], future: [], gesture: null, playhead: 0 });
}

/**
 * Opens a saved project once the open one is written. False, with nothing changed, when the host has no such project
 * or the open one can't be saved; `discard` gives up changes that can't be saved.
 */
export async function openProject(id: string, discard = false): Promise<boolean> {
  let loaded: Project | null;
  do {
    if (!(await saveAll()) && !discard) return false;
    loaded = await api.loadProject(id);
  } while (!discard && hasUnsaved());
  if (!loaded) return false;
  show(withSequences(loaded));
  set({ projectsOpen: false, saveError: null });
  return true;
}

export type NewProject = { name?: string; width?: number; height?: number; fps?: number };

/** Starts an empty project once the open one is written; false when that fails, unless `discard` gives it up. */
export async function startNewProject(options: NewProject = {}, discard = false): Promise<boolean> {
  if (!(await saveAll()) && !discard) return false;
  const project = createProject(options.name?.trim());
  if (options.width && options.height) {
    project.width = evenDim(options.width);
    project.height = evenDim(options.height);
    project.fixedSize = true;
  }
  if (options.fps) project.fps = options.fps;
  show(project);
  set({ projectsOpen: false, newProjectOpen: false, saveError: null });
  return true;
}

/** Start-up: opens the project of last time, when there is one. */
export async function boot(): Promise<void> {
  try {
    const id = await api.lastProjectId();
    if (id) await openProject(id);
  } finally {
    set({ ready: true });
  }
}

/** The open sequence's frame size and rate. */
export function setProjectFormat(width: number, height: number, fps?: number): void {
  edit((draft) => {
    const size = { width: evenDim(width), height: evenDim(height) };
    if (size.width !== draft.width || size.height !== draft.height) Object.assign(draft, size, { fixedSize: true });
    if (fps) draft.fps = fps;
  });
}
