import { TriangleAlert } from 'lucide-react';
import { useT } from '#window/i18n/index.ts';
import { Button } from '../parts/controls/Button.tsx';
import { Dialog } from '../parts/panels/Dialog.tsx';

/** Shown in place of a dialog that failed, so that it can be closed: while it is open, the editor can't be used. */
export function FailedDialog({ onRetry, onClose }: { onRetry: () => void; onClose: () => void }) {
  const t = useT();
  return (
    <Dialog
      icon={TriangleAlert}
      tint="#f0616a"
      title={t('dialogFailed')}
      onClose={onClose}
      footer={
        <>
          <Button onClick={onRetry}>{t('retry')}</Button>
          <Button look="primary" onClick={onClose}>
            {t('close')}
          </Button>
        </>
      }
    >
      {t('dialogFailedLine')}
    </Dialog>
  );
}
