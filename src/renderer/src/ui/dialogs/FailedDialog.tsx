import { TriangleAlert } from 'lucide-react';
import { useT } from '#window/i18n/index.ts';
import { Button } from '../parts/controls/Button.tsx';
import { Dialog } from '../parts/panels/Dialog.tsx';

/** Stands in the place of a dialog that failed, which would otherwise keep the editor still behind it. */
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
