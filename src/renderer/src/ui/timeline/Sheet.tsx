/**
 * A sheet that is as wide as twelve hours of the timeline. What lies on it has its place in per cent, so that zooming
 * only changes the width of the sheet, however much lies on it.
 */

import type { ReactNode } from 'react';
import { useStore } from '#window/state/store.ts';
import css from './Timeline.module.css';

const SECONDS = 12 * 3600;

/** A time, or a length of time, in per cent of the sheet's width. */
export function sheetPercent(seconds: number): string {
  return `${(100 * seconds) / SECONDS}%`;
}

export function Sheet({ children }: { children: ReactNode }) {
  const width = useStore((state) => state.pps * SECONDS);
  return (
    <div className={css.sheet} style={{ width }}>
      {children}
    </div>
  );
}
