/** The frame that every dialog shares: a backdrop, a header with what it is for, its content and its buttons. */

import { type LucideIcon, X } from 'lucide-react';
import { type ReactNode, useEffect, useId, useRef } from 'react';
import { useT } from '#window/i18n/index.ts';
import { useStore } from '#window/state/store.ts';
import { IconButton } from './Button.tsx';
import css from './Dialog.module.css';

type DialogProps = {
  icon: LucideIcon;
  title: string;
  /** One line that says what the dialog does. */
  line?: string;
  /** Absent while the dialog can't be left, as during an export. */
  onClose?: () => void;
  width?: number;
  footer?: ReactNode;
  children: ReactNode;
};

export function Dialog({ icon: Icon, title, line, onClose, width = 480, footer, children }: DialogProps) {
  const t = useT();
  const lang = useStore((state) => state.lang);
  const box = useRef<HTMLDivElement>(null);
  const titleId = useId();

  useEffect(() => {
    const before = document.activeElement;
    const first = box.current?.querySelector<HTMLElement>('[data-autofocus], input:not(:disabled)');
    (first ?? box.current)?.focus();
    return () => {
      if (before instanceof HTMLElement && before.matches('input, textarea')) before.focus();
    };
  }, []);

  return (
    <div
      className={css.shade}
      dir={lang === 'ar' ? 'rtl' : 'ltr'}
      onPointerDown={(event) => event.target === event.currentTarget && onClose?.()}
    >
      <div
        ref={box}
        className={css.dialog}
        style={{ width }}
        role="dialog"
        aria-modal="true"
        aria-labelledby={titleId}
        tabIndex={-1}
      >
        <header className={css.header}>
          <Icon size={18} strokeWidth={1.75} />
          <div className={css.heading}>
            <h2 id={titleId}>{title}</h2>
            {line && <p>{line}</p>}
          </div>
          {onClose && <IconButton icon={X} label={t('close')} shortcut="Esc" onClick={onClose} />}
        </header>
        <div className={css.content}>{children}</div>
        {footer && <footer className={css.footer}>{footer}</footer>}
      </div>
    </div>
  );
}
