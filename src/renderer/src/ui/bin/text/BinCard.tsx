/** A card that folds, and stays folded or open from one start of the program to the next. */

import { type ComponentProps, useState } from 'react';
import { list, text } from '#shared/shape.ts';
import { storedJson } from '#window/state/storage.ts';
import { api } from '#window/state/store.ts';
import { Fold } from '../../parts/panels/Fold.tsx';

const foldedCards = storedJson('zaverel.binCards', list(text));

type BinCardProps = Pick<ComponentProps<typeof Fold>, 'icon' | 'tint' | 'title' | 'line' | 'children'> & { id: string };

export function BinCard({ id, ...card }: BinCardProps) {
  const [open, setOpen] = useState(() => api.isTest || !foldedCards.read()?.includes(id));
  const toggle = () => {
    const others = (foldedCards.read() ?? []).filter((each) => each !== id);
    foldedCards.write(open ? [...others, id] : others);
    setOpen(!open);
  };
  return <Fold {...card} open={open} onToggle={toggle} />;
}
