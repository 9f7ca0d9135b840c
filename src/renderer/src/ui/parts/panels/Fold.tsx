/** A part of a panel that folds shut under its title. */

import { ChevronDown, type LucideIcon } from 'lucide-react';
import type { ReactNode, Ref } from 'react';
import css from './Fold.module.css';

type FoldProps = {
  icon: LucideIcon;
  /** For a card that stands among others: the colour of its icon, which is on a chip then. Its line always shows. */
  tint?: string;
  title: string;
  /** Says what is in it while it is shut. */
  line?: string;
  /** The state of what is in it, at the end of the title. */
  summary?: string;
  open: boolean;
  onToggle: () => void;
  head?: Ref<HTMLButtonElement>;
  children: ReactNode;
};

export function Fold({ icon: Icon, tint, title, line, summary, open, onToggle, head, children }: FoldProps) {
  return (
    <section className={css.fold}>
      <button ref={head} type="button" className={css.head} aria-expanded={open} onClick={onToggle}>
        <Icon size={tint ? 15 : 16} strokeWidth={1.75} style={{ color: tint }} data-chip={!!tint} />
        <span className={css.words}>
          <b>{title}</b>
          {(tint || !open) && line && <small>{line}</small>}
        </span>
        {summary && (
          <span className={css.summary} dir="auto">
            {summary}
          </span>
        )}
        <ChevronDown className={css.arrow} size={14} />
      </button>
      {open && <div className={css.content}>{children}</div>}
    </section>
  );
}
