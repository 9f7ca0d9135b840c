/** Says what went wrong, where the user is looking. */

import { TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { useDir } from '#window/i18n/index.ts';
import css from './Alert.module.css';

type AlertProps = {
  children: ReactNode;
  /** A button that helps, or that closes the message. */
  action?: ReactNode;
  /** More about it, as a tooltip. */
  hint?: string;
};

export function Alert({ children, action, hint }: AlertProps) {
  const dir = useDir();
  return (
    <div className={css.alert} dir={dir} role="alert" data-tip={hint}>
      <TriangleAlert size={15} strokeWidth={1.75} />
      <div dir="auto">{children}</div>
      {action}
    </div>
  );
}
