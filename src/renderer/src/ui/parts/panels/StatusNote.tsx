import type { ReactNode } from 'react';
import { Note } from './Section.tsx';

/** A note that changes by itself. Screen readers read it out. */
export function StatusNote({ children }: { children: ReactNode }) {
  return (
    <div role="status">
      <Note>{children}</Note>
    </div>
  );
}

/** For the `ref` of a message at the end of a panel, where it may be out of view. */
export function bringIntoView(element: HTMLElement | null): void {
  element?.scrollIntoView({ block: 'nearest' });
}
