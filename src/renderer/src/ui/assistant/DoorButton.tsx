/**
 * The top bar's button for `DoorDialog`. It shows whether other AI applications may connect, and whether one is
 * working.
 */

import { Bot } from 'lucide-react';
import { useDoor } from '#window/assistant/door.ts';
import { useT } from '#window/i18n/index.ts';
import { Button } from '../parts/controls/Button.tsx';
import css from './Door.module.css';

export function DoorButton() {
  const t = useT();
  const open = useDoor((door) => door.open);
  const busy = useDoor((door) => door.busy !== null);
  return (
    <Button look="quiet" icon={Bot} hint={t('doorTip')} onClick={() => useDoor.setState({ shown: true })}>
      Claude
      <span className={css.dot} data-open={open} data-busy={busy} />
    </Button>
  );
}
