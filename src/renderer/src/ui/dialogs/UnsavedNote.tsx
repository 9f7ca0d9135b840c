/** Warns that the open project can't be saved before another one takes its place. */

import { useT } from '#window/i18n/index.ts';
import { useStore } from '#window/state/store.ts';
import { Button } from '../parts/controls/Button.tsx';
import { Alert } from '../parts/panels/Alert.tsx';

export function UnsavedNote({ onDiscard }: { onDiscard: () => void }) {
  const t = useT();
  const reason = useStore((state) => state.saveError);
  if (!reason) return null;
  const discard = (
    <Button look="danger" onClick={onDiscard}>
      {t('discard')}
    </Button>
  );
  return (
    <Alert action={discard}>
      <b>{t('discardTitle')}</b>
      <div>{t('discardText')}</div>
      <div>
        <bdi>{reason}</bdi>
      </div>
    </Alert>
  );
}
