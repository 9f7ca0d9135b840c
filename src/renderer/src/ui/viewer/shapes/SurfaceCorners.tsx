/** The four corners of the surface that a clip is pinned onto. */

import type { PointerEvent } from 'react';
import { useDir, useT } from '#window/i18n/index.ts';
import { cancelSurface, confirmSurface, moveCorner } from '#window/jobs/tracking/surface.ts';
import { useStore } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { usePress } from '../../parts/input/gestures.ts';
import type { OverlayProps } from '../clipOnScreen.ts';
import { onFrame } from '../geometry.ts';
import { Cover, keepFromStage } from './Cover.tsx';
import css from './Shapes.module.css';

export function SurfaceCorners({ frame }: OverlayProps) {
  const t = useT();
  const dir = useDir();
  const press = usePress();
  const edit = useStore((state) => state.surfaceEdit);
  if (!edit) return null;
  // The corners are stored without the scale of the frame; the outline and the grips both use
  // these places on the screen.
  const points = edit.corners.map((corner) => onFrame(corner, frame));

  const drag = (event: PointerEvent, i: number) => {
    event.preventDefault();
    // The grips lie beside the cover, not in it, so its handler doesn't catch their presses and
    // they must keep them from the stage themselves.
    event.stopPropagation();
    // The place at the press. The moves are counted from it and not from the corner's latest
    // place, as dx and dy are whole distances since the press. The index comes from mapping this
    // same list, so the corner exists.
    const { x, y } = edit.corners[i]!;
    press(event, {
      gesture: false,
      // Screen pixels are divided by the scale: at k 0.5, a drag of 10 pixels moves the corner by
      // 20.
      onMove: (_, dx, dy) => moveCorner(i, x + dx / frame.k, y + dy / frame.k),
      putBack: () => moveCorner(i, x, y),
    });
  };
  return (
    <>
      <Cover />
      <svg className={css.sketch} aria-hidden="true">
        <polygon points={points.map(({ x, y }) => `${x},${y}`).join(' ')} />
      </svg>
      <div className={css.hint} dir={dir} onPointerDown={keepFromStage} onDoubleClick={keepFromStage}>
        <Button look="primary" onClick={confirmSurface}>
          {t(edit.mode === 'fix' ? 'sfFixOk' : 'sfOk')}
        </Button>
        <Button onClick={cancelSurface}>{t('sfCancel')}</Button>
      </div>
      {points.map(({ x, y }, i) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a corner is its place in the list
        <i key={i} className={css.grip} style={{ left: x, top: y }} onPointerDown={(event) => drag(event, i)} />
      ))}
    </>
  );
}
