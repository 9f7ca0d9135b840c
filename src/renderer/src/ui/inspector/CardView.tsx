/** One card of the inspector, which folds. What the cards are is in `cards.ts`. */

import { type ReactNode, useEffect, useRef } from 'react';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { Fold } from '../parts/panels/Fold.tsx';
import { type CardId, INSPECTOR_CARDS, pickCard } from './cards.ts';
import pane from './Inspector.module.css';

/** A head this close to the pane's lower edge has no room for its sections, in pixels. */
const TOO_LOW = 60;
const MARGIN = 6;

function scrollToHead(head: HTMLElement): void {
  const box = head.closest(`.${pane.scroll}`);
  if (!box) return;
  const top = head.getBoundingClientRect().top - box.getBoundingClientRect().top;
  if (top < 0 || top > box.clientHeight - TOO_LOW) box.scrollTop += top - MARGIN;
}

type CardViewProps = {
  id: CardId;
  clip: Clip;
  open: boolean;
  /** It is the only open card. */
  alone: boolean;
  children: ReactNode;
};

export function CardView({ id, clip, open, alone, children }: CardViewProps) {
  const t = useT();
  const head = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (alone && head.current) scrollToHead(head.current);
  }, [alone]);

  const { icon, title, line, summary } = INSPECTOR_CARDS[id];
  return (
    <Fold
      icon={icon}
      title={t(title)}
      line={t(line)}
      summary={summary(clip, t)}
      open={open}
      onToggle={() => pickCard(clip, id)}
      head={head}
    >
      {children}
    </Fold>
  );
}
