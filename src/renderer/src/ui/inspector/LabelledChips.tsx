import type { ComponentProps } from 'react';
import { Chips } from '../parts/controls/Chips.tsx';
import css from './LabelledChips.module.css';

/** Ready movements to choose from, under what they have in common. */
export function LabelledChips<T extends string>(chips: ComponentProps<typeof Chips<T>>) {
  return (
    <div className={css.moves}>
      <span>{chips.label}</span>
      <Chips {...chips} />
    </div>
  );
}
