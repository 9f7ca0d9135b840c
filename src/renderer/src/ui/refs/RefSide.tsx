/** The shown reference beside the viewer. */

import { X } from 'lucide-react';
import { useDir, useT } from '#window/i18n/index.ts';
import { showRef, useRefs } from '#window/state/store.ts';
import { IconButton } from '../parts/controls/Button.tsx';
import { RefPicture, useShownRef } from './RefPicture.tsx';
import css from './Refs.module.css';

/**
 * Draws nothing unless a reference is shown in `side` mode. While a colour is being picked, the
 * header shows the prompt in place of the picture's name, and the click itself is handled by
 * `RefPicture`. The hooks all run before the early return, as React requires.
 */
export function RefSide() {
  const t = useT();
  const dir = useDir();
  const shown = useShownRef('side');
  const picking = useRefs((state) => state.picking);
  if (!shown) return null;
  return (
    <aside className={css.side} dir={dir} data-picking={picking}>
      <header>
        <span dir="auto">{picking ? t('refPicking') : shown.name}</span>
        <IconButton small icon={X} label={t('refHide')} onClick={() => showRef(null)} />
      </header>
      <RefPicture picture={shown} />
    </aside>
  );
}
