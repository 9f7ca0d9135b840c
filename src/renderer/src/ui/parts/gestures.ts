/**
 * The two ways to change the project step by step as one undo step: pressing (drags, sliders) and typing. Whoever
 * begins a gesture ends it, in every way it can end.
 */

import { type PointerEvent as ReactPointerEvent, useCallback, useEffect, useRef } from 'react';
import { beginGesture, endGesture } from '#window/state/store.ts';

export type Press = {
  /** Called for each movement while the button is down, with the movement since the press in window pixels. */
  onMove: (event: PointerEvent, dx: number, dy: number) => void;
  /** Called once when the press ends. `cancelled`: not by a release. */
  onEnd?: (cancelled: boolean) => void;
  /** False when the press doesn't change the project. */
  gesture?: boolean;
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
    leaveField();
    const { pointerId, clientX, clientY } = event;
    const heard = new AbortController();
    const { signal } = heard;

    const finish = (cancelled: boolean) => {
      if (signal.aborted) return;
      heard.abort();
      end.current = null;
      try {
        press.onEnd?.(cancelled);
      } finally {
        if (press.gesture !== false) endGesture();
      }
    };
    const mine = (listener: (moved: PointerEvent) => void) => (moved: PointerEvent) => {
      if (moved.pointerId === pointerId) listener(moved);
    };

    if (press.gesture !== false) beginGesture();
    end.current = finish;
    addEventListener(
      'pointermove',
      mine((moved) => press.onMove(moved, moved.clientX - clientX, moved.clientY - clientY)),
      { signal },
    );
    addEventListener(
      'pointerup',
      mine(() => finish(false)),
      { signal },
    );
    addEventListener(
      'pointercancel',
      mine(() => finish(true)),
      { signal },
    );
    addEventListener('blur', () => finish(true), { signal });
  }, []);
}

/** Takes the focus from a field being typed in, so that its gesture ends before another begins. */
function leaveField(): void {
  const field = document.activeElement;
  const typed = 'input:not([type="range"], [type="checkbox"], [type="color"]), textarea, [contenteditable]';
  if (field instanceof HTMLElement && field.matches(typed)) field.blur();
}

/** A pause this long ends an undo step of typing, in milliseconds. */
const TYPING_PAUSE = 1000;

/**
 * Gives the function to call before each change made by typing: the changes up to the next pause become one undo
 * step. Call `stop` when the field loses the focus.
 */
export function useTyping(): { touch: () => void; stop: () => void } {
  const timer = useRef<ReturnType<typeof setTimeout> | undefined>(undefined);

  const stop = useCallback(() => {
    if (timer.current === undefined) return;
    clearTimeout(timer.current);
    timer.current = undefined;
    endGesture();
  }, []);

  const touch = useCallback(() => {
    if (timer.current === undefined) beginGesture();
    clearTimeout(timer.current);
    timer.current = setTimeout(stop, TYPING_PAUSE);
  }, [stop]);

  useEffect(() => {
    addEventListener('blur', stop);
    return () => {
      removeEventListener('blur', stop);
      stop();
    };
  }, [stop]);

  return { touch, stop };
}
