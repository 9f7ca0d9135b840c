import type { ReactNode } from 'react';
import { Note } from './Section.tsx';

/** Words that change by themselves, and are then read out. */
export function StatusNote({ children }: { children: ReactNode }) {
  return (
    <div role="status">
      <Note>{children}</Note>
    </div>
  );
}
