/** A colour to pick. One visit to the picker is one undo step. */

import { useCallback } from 'react';
import { useTyping } from '../input/gestures.ts';
import { tip } from '../panels/Tooltip.tsx';
import css from './ColorField.module.css';

type ColorFieldProps = {
  label: string;
  /** "#rrggbb". */
  value: string;
  onChange: (color: string) => void;
  disabled?: boolean;
};

export function ColorField({ label, value, onChange, disabled }: ColorFieldProps) {
  const { change, stop } = useTyping();
  // The picker's closing is the browser's own change event; React's fires for every colour on the way.
  const untilClosed = useCallback(
    (field: HTMLInputElement) => {
      field.addEventListener('change', stop);
      return () => field.removeEventListener('change', stop);
    },
    [stop],
  );
  return (
    <input
      ref={untilClosed}
      type="color"
      className={css.color}
      {...tip(label)}
      value={value}
      disabled={disabled}
      onChange={(event) => change(() => onChange(event.currentTarget.value))}
      onBlur={stop}
    />
  );
}
