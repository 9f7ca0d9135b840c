/** The frame of a section, and the lines it is made of. */

import type { ReactNode } from 'react';
import css from './Section.module.css';

type SectionProps = {
  /** Absent where the card's own title says it. */
  title?: string;
  /** Buttons at the end of the title line. */
  tools?: ReactNode;
  children: ReactNode;
};

export function Section({ title, tools, children }: SectionProps) {
  return (
    <div className={css.section}>
      {(title || tools) && (
        <header className={css.header}>
          <h3>{title}</h3>
          {tools}
        </header>
      )}
      {children}
    </div>
  );
}

type RowProps = {
  /** Absent for a slider, which shows its own. */
  label?: string;
  /** What belongs to the line's value: a diamond or a colour. Ends line up, also where there is none. */
  end?: ReactNode;
  children?: ReactNode;
};

export function Row({ label, end, children }: RowProps) {
  return (
    <div className={css.row}>
      {label === undefined ? (
        children
      ) : (
        <div className={css.labelled}>
          <span>{label}</span>
          <div>{children}</div>
        </div>
      )}
      <span className={css.end}>{end}</span>
    </div>
  );
}

export function Note({ children }: { children: ReactNode }) {
  return <p className={css.note}>{children}</p>;
}
