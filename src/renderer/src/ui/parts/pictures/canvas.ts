/** What the interface draws on a canvas: sharp on every screen and in the design's colours. */

import { useSyncExternalStore } from 'react';

function onRatioChange(changed: () => void): () => void {
  const listeners = new AbortController();
  const { signal } = listeners;
  const watch = () => {
    const now = matchMedia(`(resolution: ${devicePixelRatio}dppx)`);
    now.addEventListener(
      'change',
      () => {
        watch();
        changed();
      },
      { once: true, signal },
    );
  };
  watch();
  return () => listeners.abort();
}

/** The screen's device pixels per pixel; it changes when the window goes to another screen. */
export function usePixelRatio(): number {
  return useSyncExternalStore(onRatioChange, () => devicePixelRatio);
}

/** Sets a canvas's size, clears it, and returns its context, which draws in window pixels. */
export function prepareCanvas(
  canvas: HTMLCanvasElement,
  width: number,
  height: number,
): CanvasRenderingContext2D | null {
  const ratio = devicePixelRatio;
  const w = Math.round(width * ratio);
  const h = Math.round(height * ratio);
  // Setting the size costs far more than clearing, even when it stays the same.
  if (canvas.width !== w) canvas.width = w;
  if (canvas.height !== h) canvas.height = h;
  const context = canvas.getContext('2d');
  context?.setTransform(ratio, 0, 0, ratio, 0, 0);
  context?.clearRect(0, 0, width, height);
  return context;
}

const values = new Map<string, string>();

/** The value of a design token. */
export function token(name: `--${string}`): string {
  const cached = values.get(name);
  if (cached !== undefined) return cached;
  const value = getComputedStyle(document.documentElement).getPropertyValue(name);
  values.set(name, value);
  return value;
}
