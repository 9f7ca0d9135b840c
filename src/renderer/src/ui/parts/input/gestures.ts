/**
 * The two ways to change the project step by step as one undo step: pressing (drags, sliders) and typing. They also
 * handle everything that can interrupt a press or the typing, so that components needn't.
 */

import { type PointerEvent as ReactPointerEvent, useCallback, useEffect, useRef } from 'react';
import type { Project } from '#shared/project.ts';
import { beginGesture, cancelGesture, duringGesture, endGesture, inOneStep, useStore } from '#window/state/store.ts';

export type Press = {
  /** Called once when the press becomes a drag: at once, unless there is `slack`. */
  onStart?: () => void;
  /**
   * Called for each movement while the button is down, with the movement since the press in window pixels. Each call
   * leaves the project as a release there would, since a change from elsewhere can end the press at any moment.
   */
  onMove: (event: PointerEvent, dx: number, dy: number) => void;
  /**
   * Called once when the press ends. `dragged`: it was more than a click. `cancelled`: it ended without a release, and
   * the project must not be changed any more.
   */
  onEnd?: (cancelled: boolean, dragged: boolean) => void;
  /** False when the press doesn't change the project. */
  gesture?: boolean;
  /** Puts back what such a press has changed. */
  putBack?: () => void;
  /** How many pixels the pointer must move before the press is a drag; a click then changes nothing. */
  slack?: number;
  /** A sideways drag that goes on where the window ends. */
  endless?: boolean;
};

export type BeginPress = (event: ReactPointerEvent, press: Press) => void;

/**
 * Returns the function that begins a press; call it in `onPointerDown` with what the press does. A press ends with the
 * button's release, a cancelled pointer, the window losing the focus, the component being unmounted, or a change to the
 * project that isn't its own. Undo and Escape take it back.
 */
export function usePress(): BeginPress {
  const end = useRef<(() => void) | null>(null);
  useEffect(() => () => end.current?.(), []);

  return useCallback((event, press) => {
    end.current?.();
    const { pointerId, clientX, clientY } = event;
    const { slack = 0, gesture = true } = press;
    const listeners = new AbortController();
    const { signal } = listeners;
    const during = gesture ? duringGesture : (part: () => void) => part();

    let dragged = false;
    const start = () => {
      dragged = true;
      press.onStart?.();
    };
    const finish = (cancelled: boolean) => {
      if (signal.aborted) return;
      listeners.abort();
      end.current = null;
      try {
        during(() => press.onEnd?.(cancelled, dragged));
      } finally {
        if (gesture) endGesture();
      }
    };
    const stop = () => finish(true);
    const takeBack = () => {
      if (gesture) cancelGesture();
      else press.putBack?.();
      stop();
    };

    /** How far the pointer has moved while it was locked: its place doesn't change then. */
    let beyond = 0;
    const move = (moved: PointerEvent) => {
      if (document.pointerLockElement) beyond += moved.movementX;
      else if (press.endless && isAtSide(moved)) lockPointer(signal, takeBack);
      const dx = moved.clientX - clientX + beyond;
      const dy = moved.clientY - clientY;
      if (!dragged && Math.max(Math.abs(dx), Math.abs(dy)) < slack) return;
      during(() => {
        if (!dragged) start();
        press.onMove(moved, dx, dy);
      });
    };

    end.current = stop;
    // Captured, so that an element that stops the event can't leave the press running.
    const options = { signal, capture: true };
    const hear = (type: 'pointermove' | 'pointerup' | 'pointercancel', listener: (event: PointerEvent) => void) =>
      addEventListener(type, (happened) => happened.pointerId === pointerId && listener(happened), options);
    hear('pointermove', move);
    hear('pointerup', () => finish(false));
    hear('pointercancel', stop);
    addEventListener('blur', stop, { signal });
    const onKey = (pressed: KeyboardEvent) => {
      if (pressed.key !== 'Escape') return;
      // During a press, Escape does nothing else.
      pressed.preventDefault();
      pressed.stopImmediatePropagation();
      takeBack();
    };
    addEventListener('keydown', onKey, options);

    if (gesture) {
      endGesture();
      duringGesture(beginGesture);
      signal.addEventListener(
        'abort',
        useStore.subscribe((state) => state.gesture || stop()),
      );
    }
    if (!slack) during(start);
  }, []);
}

/** Whether the pointer is at the window's left or right edge, where the screen may end. */
function isAtSide({ clientX }: PointerEvent): boolean {
  return clientX <= 0 || clientX >= innerWidth - 1;
}

/** Hides the pointer and lets it move without end, until the press ends. The browser keeps Escape for itself then. */
function lockPointer(press: AbortSignal, onEscape: () => void): void {
  const unlock = () => document.exitPointerLock();
  const changed = () => {
    if (!document.pointerLockElement && document.hasFocus()) onEscape();
  };
  const locked = () => {
    if (press.aborted) unlock();
    press.addEventListener('abort', unlock);
    document.addEventListener('pointerlockchange', changed, { signal: press });
  };
  // Where it is refused, the drag ends at the screen's edge.
  document.body.requestPointerLock().then(locked, () => {});
}

/**
 * For typing, keys on a slider and picking a colour: all changes of one visit to the field are one undo step. Make each
 * of them in `change`, and call `stop` when the field loses the focus.
 */
export function useTyping(): { change: (work: () => void) => void; stop: () => void } {
  const step = useRef<Project | null>(null);
  const change = useCallback((work: () => void) => {
    step.current = inOneStep(work, step.current);
  }, []);
  const stop = useCallback(() => {
    step.current = null;
  }, []);
  return { change, stop };
}
