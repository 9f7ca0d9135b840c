/** The row in which something new gets its name. */

import { X } from 'lucide-react';
import { useState } from 'react';
import { useT } from '#window/i18n/index.ts';
import { Button, IconButton } from '../../parts/Button.tsx';
import css from './Mine.module.css';

type NamingProps = { label: string; proposed?: string; onSave: (name: string) => void; onLeave: () => void };

export function Naming({ label, proposed = '', onSave, onLeave }: NamingProps) {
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
        // Empty, it reads as the interface does.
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
        {t('save')}
      </Button>
      <IconButton icon={X} label={t('close')} onClick={onLeave} />
    </form>
  );
}
