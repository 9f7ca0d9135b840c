/** The shown reference over the left part of the frame, up to a line that can be dragged. */

import type { PointerEvent } from 'react';
import { setRefPos, useRefs } from '#window/state/store.ts';
import { usePress } from '../parts/gestures.ts';
import type { OverlayProps } from '../viewer/viewed.ts';
import { RefPicture, useShownRef } from './RefPicture.tsx';
import css from './Refs.module.css';

export function RefSplit({ frame, pointAt }: OverlayProps) {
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
      <i style={{ transform: `translateX(${pos * frame.width}px)` }} onPointerDown={drag} />
    </div>
  );
}
