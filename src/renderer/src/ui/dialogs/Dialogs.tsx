/** Every dialog of the window, mounted while its flag is set. A later row lies above an earlier one, which waits. */

import type { ComponentType } from 'react';
import { type EditorState, useStore } from '#window/state/store.ts';
import { ExportDialog } from './ExportDialog.tsx';
import { NewProjectDialog, NewSequenceDialog } from './NewProjectDialog.tsx';
import { ProjectsDialog } from './ProjectsDialog.tsx';
import { ShortcutsDialog } from './ShortcutsDialog.tsx';

const DIALOGS: readonly { name: string; open: (state: EditorState) => boolean; Dialog: ComponentType }[] = [
  { name: 'export', open: (state) => state.exportOpen, Dialog: ExportDialog },
  { name: 'projects', open: (state) => state.projectsOpen, Dialog: ProjectsDialog },
  { name: 'newProject', open: (state) => state.newProjectOpen, Dialog: NewProjectDialog },
  { name: 'newSequence', open: (state) => state.newSequenceOpen, Dialog: NewSequenceDialog },
  { name: 'shortcuts', open: (state) => state.shortcutsOpen, Dialog: ShortcutsDialog },
];

export function Dialogs() {
  const open = useStore((state) =>
    DIALOGS.filter((row) => row.open(state))
      .map((row) => row.name)
      .join(' '),
  );
  const shown = DIALOGS.filter((row) => open.split(' ').includes(row.name));
  return shown.map(({ name, Dialog }) => (
    <div key={name} inert={name !== shown.at(-1)?.name}>
      <Dialog />
    </div>
  ));
}
