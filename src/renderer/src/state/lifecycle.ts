/**
 * How the open project comes from the host and goes back to it. A project counts as saved only when the host has
 * written it, and it is never replaced while it holds changes that could not be written.
 */

import { createProject, evenDim, type Project } from '#shared/project.ts';
import { withSequences } from '#shared/sequences.ts';
import { api, reasonOf } from './api.ts';
import { CLIP_STATE, type EditorState, edit, get, set, useStore } from './core.ts';

const SAVE_DELAY = 700;
/** Between gestures no change stays unsaved for longer than this, in milliseconds, however quick the next ones come. */
const OLDEST_CHANGE = 2_000;
const RETRY_DELAY = 5_000;

/** The project as the host was given it last; the empty one that the window starts with needs no saving. */
let given: Project | null = get().project;
let saving = Promise.resolve();
let timer: ReturnType<typeof setTimeout> | undefined;
/** When the oldest change was made that the host wasn't given. */
let changedAt: number | null = null;

function hasUnsaved(): boolean {
  const { ready, project } = get();
  return ready && project !== given;
}

async function write(project: Project): Promise<void> {
  given = project;
  changedAt = null;
  try {
    await api.saveProject(project);
  } catch (error) {
    // A later save decides, when there is one.
    if (given === project) {
      given = null;
      changedAt ??= Date.now();
      clearTimeout(timer);
      timer = setTimeout(autosave, RETRY_DELAY);
      set({ saveError: reasonOf(error) });
    }
    throw error;
  }
  if (get().saveError) set({ saveError: null });
}

/** Saves the open project at once; rejects when it could not be written. */
export function saveNow(): Promise<void> {
  clearTimeout(timer);
  if (hasUnsaved()) saving = write(get().project);
  return saving;
}

/** The failure is in `saveError`, and another try follows. */
export function saveQuietly(): void {
  saveNow().catch(() => {});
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

/** The end of a gesture starts the wait again. */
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
}

/** From now on the open project saves itself. */
export function keepSaved(): void {
  useStore.subscribe(scheduleSave);
}

function show(project: Project): void {
  set({ ...CLIP_STATE, project, past: [], future: [], gesture: null, playhead: 0, damaged: null });
}

/** Counts the requests for another project: the latest one wins. */
let asked = 0;

/**
 * Opens a saved project once the open one is written. False, with nothing changed, when the host has no such project
 * or the open one can't be saved; `discard` gives up changes that can't be saved.
 */
export async function openProject(id: string, discard = false): Promise<boolean> {
  const turn = ++asked;
  let loaded: Project | null;
  let saved: boolean;
  do {
    saved = await saveAll();
    if (!saved && !discard) return false;
    loaded = await api.loadProject(id);
  } while (saved && turn === asked && hasUnsaved());
  if (!loaded || turn !== asked) return false;
  show(withSequences(loaded, get().lang));
  set({ projectsOpen: false, saveError: null });
  return true;
}

export type NewProject = { name?: string; width?: number; height?: number; fps?: number };

/** Starts an empty project once the open one is written; false when that fails, unless `discard` gives it up. */
export async function startNewProject(options: NewProject = {}, discard = false): Promise<boolean> {
  const turn = ++asked;
  if ((!(await saveAll()) && !discard) || turn !== asked) return false;
  const project = createProject(options.name, get().lang);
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
  const id = await api.lastProjectId().catch(() => null);
  const opened = id === null || (await openProject(id).catch(() => false));
  set({ ready: true, damaged: opened ? null : id });
}

/** The open sequence's frame size and rate. */
export function setProjectFormat(width: number, height: number, fps?: number): void {
  edit((draft) => {
    const size = { width: evenDim(width), height: evenDim(height) };
    if (size.width !== draft.width || size.height !== draft.height) Object.assign(draft, size, { fixedSize: true });
    if (fps) draft.fps = fps;
  });
}
