/** The row in which something new gets its name. */

import { X } from 'lucide-react';
import { useState } from 'react';
import { useT } from '#window/i18n/index.ts';
import { Button, IconButton } from './Button.tsx';
import css from './Naming.module.css';

type NamingProps = {
  label: string;
  proposed?: string;
  /** The words of the button that saves, where they aren't the usual ones. */
  save?: string;
  /** Shows a button that closes the row. Without it, the button that opened the row closes it. */
  hasCross?: boolean;
  onSave: (name: string) => void;
  /** Called after saving too. */
  onLeave: () => void;
};

export function Naming({ label, proposed = '', save, hasCross = false, onSave, onLeave }: NamingProps) {
  const t = useT();
  const [name, setName] = useState(proposed);
  return (
    <form
      className={css.naming}
      onSubmit={(event) => {
        event.preventDefault();
        onSave(name);
        onLeave();
      }}
    >
      <input
        type="text"
        // While it is empty, its placeholder has the interface's direction.
        dir={name ? 'auto' : undefined}
        aria-label={label}
        placeholder={label}
        // biome-ignore lint/a11y/noAutofocus: the field was asked for, to type in
        autoFocus
        onFocus={(event) => event.currentTarget.select()}
        value={name}
        onChange={(event) => setName(event.currentTarget.value)}
        onKeyDown={(event) => {
          event.stopPropagation();
          if (event.key === 'Escape') onLeave();
        }}
      />
      <Button type="submit" look="primary">
        {save ?? t('save')}
      </Button>
      {hasCross && <IconButton icon={X} label={t('close')} onClick={onLeave} />}
    </form>
  );
}
