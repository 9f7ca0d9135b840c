/** Notes on how the last project was opened. Each stays until it is closed. */

import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { fill, useT } from '#window/i18n/index.ts';
import { get, openProject, set, useStore } from '#window/state/store.ts';
import { Button, IconButton } from '../parts/controls/Button.tsx';
import { Alert } from '../parts/panels/Alert.tsx';

export function OpeningNotes() {
  return (
    <>
      <DamagedNote />
      <DoubtedNote />
      <LeftOutNote />
      <FoundTakesNote />
    </>
  );
}

/** The last project's file can't be read. */
function DamagedNote() {
  const t = useT();
  const id = useStore((state) => state.damaged);
  if (!id) return null;
  return (
    <Note hint={`${id}.json`} onClose={() => set({ damaged: null })}>
      {t('damaged')}
    </Note>
  );
}

/** The window crashed while the last project was open, so it isn't opened by itself. */
function DoubtedNote() {
  const t = useT();
  const id = useStore((state) => state.doubted);
  if (!id) return null;
  const open = async () => {
    const opened = await openProject(id).catch(() => false);
    // When the open project can't be saved, the top bar says so already.
    if (!opened && !get().saveError) set({ doubted: null, damaged: id });
  };
  return (
    <Note onClose={() => set({ doubted: null })} action={<Button onClick={open}>{t('open')}</Button>}>
      {t('doubted')}
    </Note>
  );
}

/** Not everything in the open project's file could be used. */
function LeftOutNote() {
  const t = useT();
  const leftOut = useStore((state) => state.leftOut);
  if (leftOut.length === 0) return null;
  const parts = leftOut.map(({ what, count }) => fill(t(`leftOut_${what}`), count));
  return (
    <Note hint={t('leftOutFile')} onClose={() => set({ leftOut: [] })}>
      {t('leftOut')} {parts.join(' · ')}
    </Note>
  );
}

function FoundTakesNote() {
  const t = useT();
  const names = useStore((state) => state.foundTakes);
  if (names.length === 0) return null;
  return (
    <Note hint={names.join(' · ')} onClose={() => set({ foundTakes: [] })}>
      {t('foundTakes')}
    </Note>
  );
}

type NoteProps = { children: ReactNode; onClose: () => void; action?: ReactNode; hint?: string };

function Note({ children, onClose, action, hint }: NoteProps) {
  const t = useT();
  const buttons = (
    <>
      {action}
      <IconButton icon={X} label={t('close')} onClick={onClose} />
    </>
  );
  return (
    <Alert hint={hint} action={buttons}>
      {children}
    </Alert>
  );
}
