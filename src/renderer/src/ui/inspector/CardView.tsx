import { ChevronDown } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import css from './CardView.module.css';
import { CARDS, type CardId, pickCard } from './cards.ts';
import pane from './Inspector.module.css';

/** A head this close to the pane's lower edge has no room for its sections, in pixels. */
const TOO_LOW = 60;
const MARGIN = 6;

function bringIntoView(head: HTMLElement): void {
  const box = head.closest(`.${pane.scroll}`);
  if (!box) return;
  const top = head.getBoundingClientRect().top - box.getBoundingClientRect().top;
  if (top < 0 || top > box.clientHeight - TOO_LOW) box.scrollTop += top - MARGIN;
}

type CardViewProps = {
  id: CardId;
  clip: Clip;
  open: boolean;
  /** It is the open one of cards that open one at a time. */
  alone: boolean;
  children: ReactNode;
};

export function CardView({ id, clip, open, alone, children }: CardViewProps) {
  const t = useT();
  const head = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (alone && head.current) bringIntoView(head.current);
  }, [alone]);

  const { icon: Icon, title, line, summary } = CARDS[id];
  return (
    <section className={css.card} data-alone={alone}>
      <button ref={head} type="button" className={css.head} aria-expanded={open} onClick={() => pickCard(clip, id)}>
        <Icon size={16} strokeWidth={1.75} />
        <span className={css.words}>
          <b>{t(title)}</b>
          {!open && <small>{t(line)}</small>}
        </span>
        <span className={css.summary} dir="auto">
          {summary(clip, t)}
        </span>
        <ChevronDown className={css.arrow} size={14} />
      </button>
      {open && <div className={css.content}>{children}</div>}
    </section>
  );
}
