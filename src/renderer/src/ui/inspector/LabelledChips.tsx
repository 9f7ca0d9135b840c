import type { ComponentProps } from 'react';
import { Chips } from '../parts/controls/Chips.tsx';
import css from './LabelledChips.module.css';

/** Chips under a label that can be read. */
export function LabelledChips<T extends string>(chips: ComponentProps<typeof Chips<T>>) {
  return (
    <div className={css.moves}>
      <span>{chips.label}</span>
      <Chips {...chips} />
    </div>
  );
}
