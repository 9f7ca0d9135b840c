/** The field that a name is typed in, in place of the name itself. */

import { type SyntheticEvent, useRef } from 'react';
import { useGiveBackFocus } from '../input/focusReturn.ts';
import css from './NameBox.module.css';

type NameBoxProps = {
  label: string;
  name: string;
  /** Called once: with what was typed, or null when it was given up. */
  onDone: (typed: string | null) => void;
};

const keepInside = (event: SyntheticEvent) => event.stopPropagation();

export function NameBox({ label, name, onDone }: NameBoxProps) {
  const finished = useRef(false);
  const giveBack = useGiveBackFocus();
  const finish = (typed: string | null) => {
    // The field loses the focus once more when it goes away.
    if (finished.current) return;
    finished.current = true;
    onDone(typed);
  };
  return (
    <input
      type="text"
      className={css.name}
      dir="auto"
      aria-label={label}
      defaultValue={name}
      // biome-ignore lint/a11y/noAutofocus: the field takes the place of the name that is to be typed
      autoFocus
      onFocus={(event) => event.currentTarget.select()}
      onBlur={(event) => finish(event.currentTarget.value)}
      onPointerDown={keepInside}
      onClick={keepInside}
      onDoubleClick={keepInside}
      onKeyDown={(event) => {
        event.stopPropagation();
        if (event.key !== 'Enter' && event.key !== 'Escape') return;
        // The element that gets the focus back must not be pressed by this key.
        event.preventDefault();
        finish(event.key === 'Enter' ? event.currentTarget.value : null);
        event.currentTarget.blur();
        giveBack();
      }}
    />
  );
}
