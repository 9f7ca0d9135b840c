/**
 * The two ways to change the project step by step as one undo step: pressing (drags, sliders) and typing. Whoever
 * begins a gesture ends it, in every way it can end.
 */

import { type PointerEvent as ReactPointerEvent, useCallback, useEffect, useRef } from 'react';
import type { Project } from '#shared/project.ts';
import { beginGesture, endGesture } from '#window/state/store.ts';

export type Press = {
  /** Called for each movement while the button is down, with the movement since the press in window pixels. */
  onMove: (event: PointerEvent, dx: number, dy: number) => void;
  /** Called once when the press ends. `cancelled`: not by a release. `dragged`: it was more than a click. */
  onEnd?: (cancelled: boolean, dragged: boolean) => void;
  /** False when the press doesn't change the project. */
  gesture?: boolean;
  /** How many pixels the pointer must move before the press is a drag; a click then changes nothing. */
  slack?: number;
};

/**
 * Gives the function that begins a press; call it in `onPointerDown` with what the press does. A press ends with the
 * button's release, a cancelled pointer, the window losing the focus, or the component going away.
 */
export function usePress(): (event: ReactPointerEvent, press: Press) => void {
  const end = useRef<((cancelled: boolean) => void) | null>(null);
  useEffect(() => () => end.current?.(true), []);

  return useCallback((event, press) => {
    end.current?.(true);
    const { pointerId, clientX, clientY } = event;
    const { slack = 0 } = press;
    const heard = new AbortController();
    const { signal } = heard;
    // Captured, so that an element that stops the event can't leave the gesture open.
    const options = { signal, capture: true };

    let dragged = false;
    const drag = () => {
      dragged = true;
      if (press.gesture !== false) beginGesture();
    };
    const finish = (cancelled: boolean) => {
      if (signal.aborted) return;
      heard.abort();
      end.current = null;
      try {
        press.onEnd?.(cancelled, dragged);
      } finally {
        if (dragged && press.gesture !== false) endGesture();
      }
    };
    const move = (moved: PointerEvent) => {
      const dx = moved.clientX - clientX;
      const dy = moved.clientY - clientY;
      if (!dragged && Math.max(Math.abs(dx), Math.abs(dy)) < slack) return;
      if (!dragged) drag();
      press.onMove(moved, dx, dy);
    };
    const mine = (listener: (moved: PointerEvent) => void) => (moved: PointerEvent) => {
      if (moved.pointerId === pointerId) listener(moved);
    };

    if (!slack) drag();
    end.current = finish;
    addEventListener('pointermove', mine(move), options);
    addEventListener(
      'pointerup',
      mine(() => finish(false)),
      options,
    );
    addEventListener(
      'pointercancel',
      mine(() => finish(true)),
      options,
    );
    addEventListener('blur', () => finish(true), { signal });
  }, []);
}

/**
 * Takes the focus from a field when something else is pressed. The window does so before the press itself: what was
 * typed is then a step of its own, and the press begins from it.
 */
export function leaveField({ target }: Event): void {
  const field = document.activeElement;
  if (!(field instanceof HTMLElement) || !field.matches('input, textarea, [contenteditable]')) return;
  // A slider that was moved by keys is another matter when it is dragged.
  const inText = target instanceof Node && field.contains(target) && !field.matches('[type="range"]');
  if (!inText) field.blur();
}

/** A gesture holds up saving, so typing ends it at each pause this long, in milliseconds. */
const TYPING_PAUSE = 1000;

/**
 * Gives the function to call before each change made by typing, or by picking a colour. All changes of one visit to
 * the field are one undo step: call `stop` when the field loses the focus.
 */
export function useTyping(): { touch: () => void; stop: () => void } {
  const timer = useRef<ReturnType<typeof setTimeout> | undefined>(undefined);
  const step = useRef<Project | null>(null);

  const pause = useCallback(() => {
    if (timer.current === undefined) return;
    clearTimeout(timer.current);
    timer.current = undefined;
    endGesture();
  }, []);

  const stop = useCallback(() => {
    pause();
    step.current = null;
  }, [pause]);

  const touch = useCallback(() => {
    if (timer.current === undefined) step.current = beginGesture(step.current);
    clearTimeout(timer.current);
    timer.current = setTimeout(pause, TYPING_PAUSE);
  }, [pause]);

  useEffect(() => {
    addEventListener('blur', pause);
    return () => {
      removeEventListener('blur', pause);
      stop();
    };
  }, [pause, stop]);

  return { touch, stop };
}
