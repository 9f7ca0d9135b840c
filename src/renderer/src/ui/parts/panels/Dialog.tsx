/**
 * The frame that every dialog shares: a backdrop, the header, its content and its buttons. Enter presses the primary one,
 * unless another has the focus.
 */

import { type ReactNode, useEffect, useId, useRef } from 'react';
import { useDir } from '#window/i18n/index.ts';
import { useFocusReturn } from '../input/focusReturn.ts';
import css from './Dialog.module.css';
import { ModalHead, type ModalHeadProps } from './ModalHead.tsx';

type DialogProps = Omit<ModalHeadProps, 'titleId'> & {
  width?: number;
  /** The dialog keeps its size while its list gets longer or shorter. */
  steady?: boolean;
  footer?: ReactNode;
  children: ReactNode;
};

export function Dialog({ width = 460, steady, footer, children, ...head }: DialogProps) {
  const dir = useDir();
  const box = useRef<HTMLDivElement>(null);
  const titleId = useId();
  useFocusReturn();

  useEffect(() => {
    const onKey = (event: KeyboardEvent) => {
      if (event.key !== 'Enter' || event.repeat || event.isComposing) return;
      if (event.target instanceof Element && event.target.matches('button, summary, textarea')) return;
      // Another dialog lies above this one.
      if (box.current?.closest('[inert]')) return;
      event.preventDefault();
      box.current?.querySelector<HTMLElement>('footer > [data-look="primary"]')?.click();
    };
    addEventListener('keydown', onKey);
    return () => removeEventListener('keydown', onKey);
  }, []);

  useEffect(() => {
    const first = box.current?.querySelector<HTMLElement>('[data-autofocus]');
    (first ?? box.current)?.focus();
  }, []);
  /** What had the focus last. A button that leads to the dialog's next step disappears with the step before. */
  const focused = useRef<Element | null>(null);
  useEffect(() => {
    if (document.activeElement === document.body && focused.current?.isConnected === false) box.current?.focus();
  });

  return (
    <div
      className={css.shade}
      dir={dir}
      onPointerDown={(event) => event.target === event.currentTarget && head.onClose?.()}
    >
      <div
        ref={box}
        className={css.dialog}
        data-steady={steady}
        style={{ width }}
        role="dialog"
        aria-modal="true"
        aria-labelledby={titleId}
        tabIndex={-1}
        onFocus={({ target }) => {
          focused.current = target;
        }}
      >
        <ModalHead {...head} titleId={titleId} />
        <div className={css.content}>{children}</div>
        {footer && <footer className={css.footer}>{footer}</footer>}
      </div>
    </div>
  );
}
