/**
 * The field for an API key, which goes to the host. A stored key never comes back to the window: only its last
 * characters are shown.
 */

import { Trash2 } from 'lucide-react';
import { useState } from 'react';
import type { KeyPresence } from '#shared/ai.ts';
import { useT } from '#window/i18n/index.ts';
import { Button, IconButton } from '../parts/controls/Button.tsx';
import css from './Keys.module.css';

type KeyFieldProps = KeyPresence & {
  label: string;
  /** Its models run on this computer. */
  local?: boolean;
  /** Null removes the key. Returns whether it was done. */
  onSave: (key: string | null) => Promise<boolean>;
};

export function KeyField({ label, hasKey, keyEnd, local, onSave }: KeyFieldProps) {
  const t = useT();
  const [typed, setTyped] = useState('');
  if (local) return <span className={css.faint}>{t('chatNoKeyNeeded')}</span>;
  const save = async () => {
    if (await onSave(typed)) setTyped('');
  };
  return (
    <>
      <input
        type="password"
        dir="ltr"
        autoComplete="off"
        aria-label={label}
        placeholder={hasKey ? `•••• ${keyEnd}` : t('chatKeyPlaceholder')}
        value={typed}
        onChange={(event) => setTyped(event.currentTarget.value)}
        onKeyDown={(event) => event.key === 'Enter' && typed.trim() && save()}
      />
      <Button disabled={!typed.trim()} onClick={save}>
        {t('save')}
      </Button>
      {hasKey && <IconButton icon={Trash2} label={t('chatKeyClear')} onClick={() => onSave(null)} />}
    </>
  );
}
