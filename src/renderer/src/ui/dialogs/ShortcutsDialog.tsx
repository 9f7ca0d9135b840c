/** The list of keyboard shortcuts, with a tab for each group of commands. */

import { useState } from 'react';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { COMMANDS, GROUPS } from '../commands.ts';
import { Chips } from '../parts/controls/Chips.tsx';
import { comboLabel } from '../parts/input/combos.ts';
import type { Command } from '../parts/input/command.ts';
import { Dialog } from '../parts/panels/Dialog.tsx';
import css from './ShortcutsDialog.module.css';

type Group = keyof typeof GROUPS;
type Shortcut = { label: TextKey; keys: readonly string[] };

/** What the wheel does with a key held. These aren't commands: `timeline/TrackArea.tsx` handles them. */
const WHEEL: readonly Shortcut[] = [
  { label: 'zoomScroll', keys: ['mod+Scroll'] },
  { label: 'hScroll', keys: ['alt+Scroll'] },
];

function shortcutsOf(group: Group): readonly Shortcut[] {
  const shortcuts = Object.values<Command>(GROUPS[group]).flatMap(({ label, keys }) => (keys ? { label, keys } : []));
  return group === 'timeline' ? [...shortcuts, ...WHEEL] : shortcuts;
}

export function ShortcutsDialog({ onClose }: { onClose: () => void }) {
  const t = useT();
  const [group, setGroup] = useState<Group>('timeline');
  return (
    <Dialog
      icon={COMMANDS.shortcuts.icon}
      tint="#a07bff"
      title={t('shortcuts')}
      line={t('mhShortcuts')}
      width={640}
      steady
      onClose={onClose}
    >
      <Chips
        label={t('shortcuts')}
        chips={(Object.keys(GROUPS) as Group[]).map((value) => ({ value, label: t(value) }))}
        value={group}
        onChange={setGroup}
        joined
      />
      <dl className={css.list}>
        {shortcutsOf(group).map(({ label, keys }) => (
          <div key={keys[0]}>
            <dt>{t(label)}</dt>
            <dd>
              {keys.map((combo) => (
                <kbd key={combo} className="ltr">
                  {comboLabel(combo)}
                </kbd>
              ))}
            </dd>
          </div>
        ))}
      </dl>
    </Dialog>
  );
}
