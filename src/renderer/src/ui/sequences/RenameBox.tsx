/** The field that a sequence's name is typed in, in place of the name. */

import { type SyntheticEvent, useRef } from 'react';
import type { SequenceInfo } from '#shared/sequences.ts';
import { useT } from '#window/i18n/index.ts';
import { renameSequence, set } from '#window/state/store.ts';
import css from './Sequences.module.css';

const keepInside = (event: SyntheticEvent) => event.stopPropagation();

export function RenameBox({ info }: { info: SequenceInfo }) {
  const t = useT();
  const finished = useRef(false);
  const finish = (name: string) => {
    if (finished.current) return;
    finished.current = true;
    renameSequence(info.id, name);
    set({ renaming: null });
  };
  return (
    <input
      type="text"
      className={css.rename}
      dir="auto"
      aria-label={t('seqRename')}
      defaultValue={info.name}
      // biome-ignore lint/a11y/noAutofocus: the box takes the place of the name that is to be typed
      autoFocus
      onFocus={(event) => event.currentTarget.select()}
      onBlur={(event) => finish(event.currentTarget.value)}
      onPointerDown={keepInside}
      onClick={keepInside}
      onDoubleClick={keepInside}
      onKeyDown={(event) => {
        event.stopPropagation();
        if (event.key === 'Enter') finish(event.currentTarget.value);
        if (event.key === 'Escape') finish(info.name);
      }}
    />
  );
}
