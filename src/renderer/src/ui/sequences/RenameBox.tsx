/** The field that a sequence's name is typed in, in place of the name. */

import type { SequenceInfo } from '#shared/timeline/sequences.ts';
import { useT } from '#window/i18n/index.ts';
import { renameSequence, set } from '#window/state/store.ts';
import { NameBox } from '../parts/controls/NameBox.tsx';

export function RenameBox({ info }: { info: SequenceInfo }) {
  const t = useT();
  return (
    <NameBox
      label={t('seqRename')}
      name={info.name}
      onDone={(typed) => {
        if (typed !== null) renameSequence(info.id, typed);
        set({ renaming: null });
      }}
    />
  );
}
