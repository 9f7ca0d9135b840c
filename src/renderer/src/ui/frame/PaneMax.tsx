import { Maximize2, Minimize2 } from 'lucide-react';
import type { PaneId } from '#shared/ui.ts';
import { useT } from '#window/i18n/index.ts';
import { toggleMaxPane, useStore } from '#window/state/store.ts';
import { shortcutFor } from '../commands.ts';
import { IconButton } from '../parts/controls/Button.tsx';

/** The button in each pane's header that makes the pane fill the window, and puts it back. */
export function PaneMax({ pane }: { pane: PaneId }) {
  const t = useT();
  const max = useStore((state) => state.maxPane === pane);
  return (
    <IconButton
      small
      icon={max ? Minimize2 : Maximize2}
      label={t(max ? 'paneRestore' : 'paneMax')}
      shortcut={shortcutFor('paneMax')}
      onClick={() => toggleMaxPane(pane)}
    />
  );
}
