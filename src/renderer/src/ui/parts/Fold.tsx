/** A part of a panel that folds shut. */

import { ChevronDown, type LucideIcon } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import css from './Fold.module.css';

type FoldProps = {
  title: string;
  icon?: LucideIcon;
  /** Open at first. */
  open?: boolean;
  /** Controls at the end of the title line. */
  tools?: ReactNode;
  children: ReactNode;
};

export function Fold({ title, icon: Icon, open: openAtFirst = true, tools, children }: FoldProps) {
  const [open, setOpen] = useState(openAtFirst);
  return (
    <section className={css.fold}>
      <header className={css.header}>
        <button type="button" className={css.title} aria-expanded={open} onClick={() => setOpen(!open)}>
          {Icon && <Icon size={15} strokeWidth={1.75} />}
          <span>{title}</span>
          <ChevronDown className={css.arrow} size={14} />
        </button>
        {tools}
      </header>
      {open && <div className={css.content}>{children}</div>}
    </section>
  );
}
