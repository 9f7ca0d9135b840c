import type { ReactNode } from 'react';
import { Note } from '../../parts/panels/Section.tsx';

/** Words that change by themselves, and are then read out. */
export function Status({ children }: { children: ReactNode }) {
  return (
    <div role="status">
      <Note>{children}</Note>
    </div>
  );
}
