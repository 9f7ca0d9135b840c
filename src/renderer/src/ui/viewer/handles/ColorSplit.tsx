/** The line between the graded picture on its left and the ungraded one on its right. */

import { useT } from '#window/i18n/index.ts';
import { setColorSplit, useStore } from '#window/state/store.ts';
import type { OverlayProps } from '../clipOnScreen.ts';
import css from '../Viewer.module.css';
import { useSplitLine } from './useSplitLine.ts';

export function ColorSplit(props: OverlayProps) {
  const t = useT();
  const share = useStore((state) => state.colorSplit);
  const line = useSplitLine(props, share ?? 0, setColorSplit);
  if (share === null) return null;
  return (
    <div
      {...line}
      className={css.split}
      role="slider"
      tabIndex={0}
      aria-label={t('nodeSplit')}
      aria-valuenow={Math.round(100 * share)}
    >
      <span>{t('splitAfter')}</span>
      <i />
      <span>{t('splitBefore')}</span>
    </div>
  );
}
