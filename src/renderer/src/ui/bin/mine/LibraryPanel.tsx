/** What the user keeps: clips and brands for every project, and this project's reference pictures. */

import { type ComponentType, useEffect, useState } from 'react';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { storedWord } from '#window/state/storage.ts';
import { useStore } from '#window/state/store.ts';
import { Chips } from '../../parts/controls/Chips.tsx';
import { Boundary } from '../../parts/panels/Boundary.tsx';
import { BrandPane } from './BrandPane.tsx';
import { ItemsPane } from './ItemsPane.tsx';
import css from './Mine.module.css';
import { RefsPane } from './RefsPane.tsx';

type PaneId = 'items' | 'brand' | 'refs';

const PANES: readonly { id: PaneId; label: TextKey; Body: ComponentType }[] = [
  { id: 'items', label: 'libItems', Body: ItemsPane },
  { id: 'brand', label: 'libBrand', Body: BrandPane },
  { id: 'refs', label: 'libRefs', Body: RefsPane },
];

const keptLibraryPane = storedWord('zaverel.mineTab', 'items', 'brand', 'refs');

export function LibraryPanel() {
  const t = useT();
  const [pane, setPane] = useState<PaneId>(() => keptLibraryPane.read() ?? 'items');
  const isNaming = useStore((state) => state.libraryNaming !== null);
  useEffect(() => {
    if (isNaming) setPane('items');
  }, [isNaming]);
  const { Body } = PANES.find(({ id }) => id === pane)!;
  return (
    <div className={css.panel}>
      <Chips
        joined
        label={t('mineTab')}
        chips={PANES.map(({ id, label }) => ({ value: id, label: t(label) }))}
        value={pane}
        onChange={(id) => {
          keptLibraryPane.write(id);
          setPane(id);
        }}
      />
      <Boundary key={pane}>
        <Body />
      </Boundary>
    </div>
  );
}
