/** What can be done everywhere in the window: with the project, its history, what is picked, and the panes. */

import { FolderOpen, Keyboard, Languages, Redo2, Trash2, Undo2, Upload } from 'lucide-react';
import { MENU_KEYS } from '#shared/menuKeys.ts';
import * as store from '#window/state/store.ts';
import { type Commands, canChangePicked, hasPickedClip } from '../parts/input/command.ts';
import { leaveTool } from '../viewer/tools.ts';
import { fillWithPane, goToNextPane } from './panes.ts';

/** The tab that follows each of these; all others are followed by the first. */
const NEXT_TAB: Partial<Record<string, string>> = { media: 'text', text: 'color' };

function switchPanel(): void {
  store.set({ binTab: NEXT_TAB[store.get().binTab] ?? 'media' });
}

/** Leaves one thing at a time: a tool, picked words, the full pane, the keyframes, the clips. */
function deselect(): void {
  const { maxPane, drawMode, keySel } = store.get();
  if (leaveTool() || store.clearTextPick()) return;
  if (maxPane && !drawMode) store.set({ maxPane: null });
  else if (keySel) store.set({ keySel: null });
  else store.select([]);
}

/** Whether clips are picked, or keyframes of one. */
const hasPicked = (state: store.EditorState) => hasPickedClip(state) || state.keySel !== null;

/** Deletes the picked words of the transcript with their time, or else what is picked on the timeline. */
function deletePicked(): void {
  if (!store.cutPickedText()) store.deleteSmart();
}

export const frameCommands = {
  copy: { label: 'copy', keys: ['mod+KeyC'], run: store.copySmart, possible: hasPicked },
  cut: { label: 'cut', keys: ['mod+KeyX'], run: store.cutSelection, possible: hasPickedClip },
  paste: { label: 'paste', keys: ['mod+KeyV'], run: store.pasteSmart },
  copyAttrs: { label: 'copyAttrs', keys: ['mod+shift+KeyC'], run: store.copyAttributes, possible: canChangePicked },
  pasteAttrs: {
    label: 'pasteAttrs',
    keys: ['mod+shift+KeyV'],
    run: store.pasteAttributes,
    possible: () => store.hasAttributes() && canChangePicked(),
  },
  delete: {
    label: 'delete',
    icon: Trash2,
    keys: ['Backspace', 'Delete'],
    run: deletePicked,
    possible: (state) => hasPicked(state) || store.useTranscript.getState().sel !== null,
  },
  undo: {
    label: 'undo',
    icon: Undo2,
    keys: [MENU_KEYS.undo],
    repeat: true,
    run: store.undo,
    // What a gesture has changed so far can be taken back too.
    possible: ({ past, gesture, project }) => past.length > 0 || (gesture !== null && gesture !== project),
  },
  redo: {
    label: 'redo',
    icon: Redo2,
    keys: [MENU_KEYS.redo],
    repeat: true,
    run: store.redo,
    possible: ({ future }) => future.length > 0,
  },
  import: { label: 'import', keys: [MENU_KEYS.import], run: store.importWithDialog },
  export: { label: 'export', icon: Upload, keys: [MENU_KEYS.export], run: () => store.set({ exportOpen: true }) },
  newProject: {
    label: 'newProject',
    keys: [MENU_KEYS.newProject],
    run: () => store.set({ newProjectOpen: true, projectsOpen: false }),
  },
  projects: {
    label: 'projects',
    icon: FolderOpen,
    keys: [MENU_KEYS.projects],
    run: () => store.set({ projectsOpen: true }),
  },
  save: { label: 'save', keys: [MENU_KEYS.save], run: store.saveQuietly },
  shortcuts: { label: 'shortcuts', icon: Keyboard, run: () => store.set({ shortcutsOpen: true }) },
  language: { label: 'language', icon: Languages, run: () => store.setLang(store.get().lang === 'ar' ? 'en' : 'ar') },
  switchPanel: { label: 'switchPanel', keys: ['Tab'], run: switchPanel },
  nextPane: { label: 'nextPane', keys: ['F6'], run: goToNextPane },
  paneMax: { label: 'paneMax', keys: ['Backquote', 'shift+Backquote'], run: fillWithPane },
  deselect: { label: 'deselect', keys: ['Escape'], run: deselect },
} satisfies Commands;
