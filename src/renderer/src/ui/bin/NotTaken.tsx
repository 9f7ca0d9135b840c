/**
 * Notes on files that could not be opened, on names that lead to other files now, and on media that an undo removed.
 * Each stays until it is closed.
 */

import { X } from 'lucide-react';
import { type ReactNode, useMemo, useState } from 'react';
import { useT } from '#window/i18n/index.ts';
import { get, set, undoneImports, useStore } from '#window/state/store.ts';
import { IconButton } from '../parts/controls/Button.tsx';
import { Alert } from '../parts/panels/Alert.tsx';
import css from './NotTaken.module.css';

export function NotTaken() {
  const t = useT();
  const names = useStore((state) => state.notTaken);
  const lackedRoom = useStore((state) => state.lackedRoom);
  const others = useStore((state) => state.replacedFiles);
  return (
    <>
      <Files names={names} onClose={() => set({ notTaken: [] })}>
        {lackedRoom && `${t('noRoomForCopies')} `}
        {t('notTaken')}
      </Files>
      <Files names={others.map(({ name }) => name)} onClose={() => set({ replacedFiles: [] })}>
        {t('replacedFiles')}
      </Files>
      <UndoneImports />
    </>
  );
}

/** Media that an undo removed. */
function UndoneImports() {
  const t = useT();
  const future = useStore((state) => state.future);
  const assets = useStore((state) => state.project.assets);
  const [read, setRead] = useState<typeof future | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: of the project, only the media matters
  const names = useMemo(() => undoneImports(get()).map(({ name }) => name), [future, assets]);
  return (
    read !== future && (
      <Files names={names} onClose={() => setRead(future)}>
        {t('wentWithUndo')}
      </Files>
    )
  );
}

type FilesProps = { names: readonly string[]; onClose: () => void; children: ReactNode };

function Files({ names, onClose, children }: FilesProps) {
  const t = useT();
  if (!names.length) return null;
  return (
    <Alert action={<IconButton icon={X} label={t('close')} onClick={onClose} />}>
      {children}
      <ul className={css.names}>
        {names.map((name, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two files can have the same name
          <li key={index}>{name}</li>
        ))}
      </ul>
    </Alert>
  );
}
