/** The header of every dialog: its icon, what it is called and what it is for. */

import { type LucideIcon, X } from 'lucide-react';
import { useT } from '#window/i18n/index.ts';
import { IconButton } from '../controls/Button.tsx';
import css from './ModalHead.module.css';

export type ModalHeadProps = {
  icon: LucideIcon;
  /** The icon's colour, "#rrggbb". */
  tint?: string;
  title: string;
  /** One line that says what the dialog does. */
  line?: string;
  /** Absent while the dialog can't be left, as during an export. */
  onClose?: () => void;
  titleId?: string;
};

export function ModalHead({ icon: Icon, tint = '#8f72ff', title, line, onClose, titleId }: ModalHeadProps) {
  const t = useT();
  return (
    <header className={css.head} style={{ '--tint': tint }}>
      <span className={css.chip}>
        <Icon size={18} strokeWidth={1.75} />
      </span>
      <div className={css.heading}>
        <h2 id={titleId}>{title}</h2>
        {line && <p>{line}</p>}
      </div>
      {onClose && <IconButton icon={X} label={t('close')} onClick={onClose} />}
    </header>
  );
}
