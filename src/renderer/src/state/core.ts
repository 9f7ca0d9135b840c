/**
 * The central store: the open project with its undo and redo steps, and the editor's working state. Actions are free
 * functions. The project changes only through `edit`, in `history.ts`.
 */

import { create } from 'zustand';
import { createProject, type Project } from '#shared/project.ts';
import { FIELDS } from './fields/index.ts';

type ProjectFields = {
  project: Project;
  past: Project[];
  future: Project[];
  /** While a gesture runs, the project as it was when the gesture began. */
  gesture: Project | null;
  ready: boolean;
  importing: number;
  /** Paths of the files that the running imports add, in the order that their media items will have. */
  arriving: string[];
  /** Names of files that the last import could not take. */
  notTaken: string[];
  /** Whether some of them need a copy for which the disk has no room. */
  lackedRoom: boolean;
  /** Why the last save failed, until one succeeds. */
  saveError: string | null;
};

export type EditorState = ProjectFields & typeof FIELDS;

export const useStore = create<EditorState>()(() => ({
  ...FIELDS,
  project: createProject(),
  past: [],
  future: [],
  gesture: null,
  ready: false,
  importing: 0,
  arriving: [],
  notTaken: [],
  lackedRoom: false,
  saveError: null,
}));

export const get = useStore.getState;

export function set(partial: Partial<EditorState>): void {
  useStore.setState(partial);
}

/** Whether a project is still the open one. Ask this after every wait. */
export function isStillOpen({ id }: Pick<Project, 'id'>): boolean {
  return get().project.id === id;
}

/** Whether a sequence is still the open one, in the open project. */
export function isStillShown(project: Pick<Project, 'id' | 'seqId'>): boolean {
  return isStillOpen(project) && get().project.seqId === project.seqId;
}
