/** A row of choices, of which one is chosen. */

import type { LucideIcon } from 'lucide-react';
import css from './Chips.module.css';

export type Chip<T> = { value: T; label: string; hint?: string; icon?: LucideIcon };

type ChipsProps<T> = {
  /** Says what is chosen, for screen readers. */
  label: string;
  chips: readonly Chip<T>[];
  /** Null when none is chosen. */
  value: T | null;
  onChange: (value: T) => void;
  /** Called when the pointer or the focus comes to a chip, and when it leaves. */
  onPoint?: (value: T, on: boolean) => void;
  /** The chips share the width, in one frame. */
  joined?: boolean;
};

export function Chips<T extends string | number>({ label, chips, value, onChange, onPoint, joined }: ChipsProps<T>) {
  return (
    <div className={joined ? css.joined : css.chips} role="radiogroup" aria-label={label}>
      {chips.map((chip) => (
        // biome-ignore lint/a11y/useSemanticElements: a chip is pressed like a button, also when it is already chosen
        <button
          key={chip.value}
          type="button"
          role="radio"
          aria-checked={chip.value === value}
          data-tip={chip.hint}
          aria-description={chip.hint}
          onClick={() => onChange(chip.value)}
          onPointerEnter={() => onPoint?.(chip.value, true)}
          onPointerLeave={() => onPoint?.(chip.value, false)}
          onFocus={({ currentTarget }) => currentTarget.matches(':focus-visible') && onPoint?.(chip.value, true)}
          onBlur={() => onPoint?.(chip.value, false)}
        >
          {chip.icon && <chip.icon size={15} strokeWidth={1.75} />}
          {chip.label}
        </button>
      ))}
    </div>
  );
}
