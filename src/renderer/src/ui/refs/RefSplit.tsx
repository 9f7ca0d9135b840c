/** The shown reference over the left part of the frame, up to a line that can be dragged. */

import { useT } from '#window/i18n/index.ts';
import { setRefPos, useRefs } from '#window/state/store.ts';
import type { OverlayProps } from '../viewer/clipOnScreen.ts';
import { useSplitLine } from '../viewer/handles/useSplitLine.ts';
import { RefPicture, useShownRef } from './RefPicture.tsx';
import css from './Refs.module.css';

export function RefSplit(props: OverlayProps) {
  const t = useT();
  const shown = useShownRef('split');
  const pos = useRefs((state) => state.pos);
  const picking = useRefs((state) => state.picking);
  // Called even when no reference is shown, because hooks must run in the same order in each
  // render.
  const line = useSplitLine(props, pos, setRefPos);
  if (!shown) return null;
  // While picking, the press stays here and doesn't reach the handlers of the elements around it.
  // The picture is cut from the right: at a `pos` of 0.3, 70% is hidden and the line reports 30.
  return (
    <div className={css.split} data-picking={picking} onPointerDown={(event) => picking && event.stopPropagation()}>
      <div style={{ clipPath: `inset(0 ${100 * (1 - pos)}% 0 0)` }}>
        <RefPicture picture={shown} />
      </div>
      <span {...line} role="slider" tabIndex={0} aria-label={t('refSplit')} aria-valuenow={Math.round(100 * pos)} />
    </div>
  );
}
