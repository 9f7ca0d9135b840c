/** The shown reference over the left part of the frame, up to a line that can be dragged. */

import type { PointerEvent } from 'react';
import { useT } from '#window/i18n/index.ts';
import { setRefPos, useRefs } from '#window/state/store.ts';
import { usePress } from '../parts/gestures.ts';
import { lineStep } from '../viewer/lineKeys.ts';
import type { OverlayProps } from '../viewer/viewed.ts';
import { RefPicture, useShownRef } from './RefPicture.tsx';
import css from './Refs.module.css';

export function RefSplit({ frame, pointAt }: OverlayProps) {
  const t = useT();
  const press = usePress();
  const shown = useShownRef('split');
  const pos = useRefs((state) => state.pos);
  const picking = useRefs((state) => state.picking);
  if (!shown) return null;

  const drag = (event: PointerEvent) => {
    event.preventDefault();
    event.stopPropagation();
    const { x } = pointAt(event);
    press(event, {
      gesture: false,
      onMove: (_, dx) => setRefPos((x + dx) / frame.width),
      putBack: () => setRefPos(pos),
    });
  };
  return (
    <div className={css.split} data-picking={picking} onPointerDown={(event) => picking && event.stopPropagation()}>
      <div style={{ clipPath: `inset(0 ${100 * (1 - pos)}% 0 0)` }}>
        <RefPicture picture={shown} />
      </div>
      <span
        style={{ transform: `translateX(${pos * frame.width}px)` }}
        role="slider"
        tabIndex={0}
        aria-label={t('refSplit')}
        aria-valuenow={Math.round(pos * 100)}
        onPointerDown={drag}
        onKeyDown={(event) => setRefPos(pos + lineStep(event))}
      />
    </div>
  );
}
