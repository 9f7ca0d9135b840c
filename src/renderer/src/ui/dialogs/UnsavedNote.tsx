/** Says that the open project can't be saved, before anything takes its place. */

import { TriangleAlert } from 'lucide-react';
import { useT } from '#window/i18n/index.ts';
import { useStore } from '#window/state/store.ts';
import { Button } from '../parts/Button.tsx';
import css from './UnsavedNote.module.css';

export function UnsavedNote({ onDiscard }: { onDiscard: () => void }) {
  const t = useT();
  const reason = useStore((state) => state.saveError);
  if (!reason) return null;
  return (
    <div className={css.note} role="alert">
      <TriangleAlert size={18} strokeWidth={1.75} />
      <div>
        <b>{t('discardTitle')}</b>
        <p>{t('discardText')}</p>
        <p dir="auto">{reason}</p>
      </div>
      <Button look="danger" onClick={onDiscard}>
        {t('discard')}
      </Button>
    </div>
  );
}
