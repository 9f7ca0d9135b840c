import { Keyboard } from 'lucide-react';
import { useState } from 'react';
import { useT } from '#window/i18n/index.ts';
import { set } from '#window/state/store.ts';
import { COMMANDS, type CommandGroup, comboLabel } from '../commands.ts';
import { Chips } from '../parts/Chips.tsx';
import { Dialog } from '../parts/Dialog.tsx';
import css from './ShortcutsDialog.module.css';

const GROUPS: readonly CommandGroup[] = ['timeline', 'player', 'basic'];

export function ShortcutsDialog() {
  const t = useT();
  const [group, setGroup] = useState<CommandGroup>('timeline');
  return (
    <Dialog
      icon={Keyboard}
      tint="#a07bff"
      title={t('shortcuts')}
      line={t('mhShortcuts')}
      width={640}
      steady
      onClose={() => set({ shortcutsOpen: false })}
    >
      <Chips
        label={t('shortcuts')}
        chips={GROUPS.map((value) => ({ value, label: t(value) }))}
        value={group}
        onChange={setGroup}
        joined
      />
      <dl className={css.list}>
        {COMMANDS.filter((row) => row.group === group).map((row) => {
          const keys = comboLabel('gesture' in row ? row.gesture : row.combo);
          return (
            <div key={row.label + keys}>
              <dt>{t(row.label)}</dt>
              <dd>
                <kbd className="ltr">{keys}</kbd>
              </dd>
            </div>
          );
        })}
      </dl>
    </Dialog>
  );
}
