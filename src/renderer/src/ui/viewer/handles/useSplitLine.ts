/** A line across the picture, which is dragged or moved with the arrow keys. */

import type { KeyboardEvent, PointerEvent } from 'react';
import { usePress } from '../../parts/input/gestures.ts';
import type { OverlayProps } from '../clipOnScreen.ts';

const STEPS: Partial<Record<string, number>> = { ArrowLeft: -0.02, ArrowRight: 0.02 };

/** Returns the props of the line's element, which is a slider. `place` is a share of the frame's width. */
export function useSplitLine({ frame, pointAt }: OverlayProps, place: number, move: (place: number) => void) {
  const press = usePress();
  return {
    style: { transform: `translateX(${place * frame.width}px)` },
    onPointerDown: (event: PointerEvent) => {
      event.preventDefault();
      event.stopPropagation();
      const { x } = pointAt(event);
      press(event, {
        gesture: false,
        onMove: (_, dx) => move((x + dx) / frame.width),
        putBack: () => move(place),
      });
    },
    onKeyDown: (event: KeyboardEvent) => {
      const step = STEPS[event.key];
      if (!step) return;
      event.preventDefault();
      move(place + step);
    },
  };
}
