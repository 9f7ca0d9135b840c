/**
 * What stands at a time lies on a sheet of twelve hours, placed by its share of them. So zooming only makes the sheet
 * wider, however much lies on it.
 */

import type { ReactNode } from 'react';
import { useStore } from '#window/state/store.ts';
import css from './Timeline.module.css';

const SECONDS = 12 * 3600;

/** A time, or a length of time, as a share of the sheet's width. */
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
