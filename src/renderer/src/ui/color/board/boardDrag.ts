/** Drags on the node board, in the board's own pixels. Near the pane's edge, the board scrolls. */

import { type PointerEvent, type RefObject, useCallback } from 'react';
import type { Point } from '#shared/geometry.ts';
import { clamp } from '#shared/numbers.ts';
import { usePress } from '../../parts/input/gestures.ts';

type BoardDrag = {
  onMove: (to: Point, from: Point) => void;
  /** Called once, also for a press that moved nothing. */
  onEnd: (dropped: boolean) => void;
};

type BeginBoardDrag = (event: PointerEvent, drag: BoardDrag) => void;

/** A press is a drag after this many pixels. */
const SLACK = 5;
/** How close to the pane's edge the board begins to scroll, and how far in one frame, in pixels. */
const EDGE = 36;
const FASTEST = 9;

function scrollerOf(element: Element): Element | null {
  const parent = element.parentElement;
  if (!parent || /auto|scroll/.test(getComputedStyle(parent).overflowY)) return parent;
  return scrollerOf(parent);
}

export function useBoardDrag(board: RefObject<HTMLElement | null>): BeginBoardDrag {
  const press = usePress();
  return useCallback(
    (event, { onMove, onEnd }) => {
      const element = board.current;
      if (!element) return;
      const pointIn = ({ clientX, clientY }: Pick<MouseEvent, 'clientX' | 'clientY'>): Point => {
        const { left, top } = element.getBoundingClientRect();
        return { x: clientX - left, y: clientY - top };
      };

      const from = pointIn(event);
      const pane = scrollerOf(element);
      let pointer: Pick<MouseEvent, 'clientX' | 'clientY'> = event;
      let frame = 0;

      const scroll = () => {
        frame = requestAnimationFrame(scroll);
        if (!pane) return;
        const { top, bottom } = pane.getBoundingClientRect();
        const { clientY } = pointer;
        const beyond = Math.min(0, clientY - top - EDGE) + Math.max(0, clientY - bottom + EDGE);
        if (beyond === 0) return;
        const before = pane.scrollTop;
        pane.scrollTop += clamp(beyond / 4, -FASTEST, FASTEST);
        if (pane.scrollTop !== before) onMove(pointIn(pointer), from);
      };

      press(event, {
        gesture: false,
        slack: SLACK,
        onStart: scroll,
        onMove: (moved) => {
          pointer = moved;
          onMove(pointIn(moved), from);
        },
        onEnd: (cancelled, dragged) => {
          cancelAnimationFrame(frame);
          onEnd(dragged && !cancelled);
        },
      });
    },
    [board, press],
  );
}
