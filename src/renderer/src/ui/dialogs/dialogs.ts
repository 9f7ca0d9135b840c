/** The dialogs' flags in the store: which one is open, and which a press of Escape closes. */

import { get, set } from '#window/state/store.ts';

const CLOSED_BY_ESCAPE = {
  projectsOpen: false,
  newProjectOpen: false,
  newSequenceOpen: false,
  shortcutsOpen: false,
  autoCut: null,
} as const;

/** Whether a dialog is open that keeps the keys from the editor. */
export function dialogOpen(): boolean {
  const { exportOpen, projectsOpen, newProjectOpen, newSequenceOpen, shortcutsOpen, autoCut } = get();
  return exportOpen || projectsOpen || newProjectOpen || newSequenceOpen || shortcutsOpen || autoCut !== null;
}

/** Closes every dialog but the export, which closes only by its own buttons. */
export function closeDialogs(): void {
  set(CLOSED_BY_ESCAPE);
}
