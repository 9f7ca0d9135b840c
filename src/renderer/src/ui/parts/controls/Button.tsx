/** Buttons with words, and buttons that are only an icon. */

import type { LucideIcon } from 'lucide-react';
import type { ButtonHTMLAttributes, Ref } from 'react';
import { tip } from '../panels/Tooltip.tsx';
import css from './Button.module.css';

type Plain = Omit<ButtonHTMLAttributes<HTMLButtonElement>, 'title' | 'className'>;

/**
 * The attributes of a disabled button. It isn't `disabled` for the browser: a button that its own press disables would
 * lose the focus, and the next Tab or Space would go to the editor.
 */
const OFF = { 'aria-disabled': true, tabIndex: -1, onClick: undefined };

type ButtonProps = Plain & {
  /** "primary" is the one thing a panel is for; "danger" takes something away. */
  look?: 'plain' | 'primary' | 'danger' | 'quiet';
  icon?: LucideIcon;
  hint?: string;
  shortcut?: string;
};

export function Button({ look = 'plain', icon: Icon, hint, shortcut, disabled, children, ...rest }: ButtonProps) {
  return (
    <button
      type="button"
      className={`${css.button} ${css[look]}`}
      data-look={look}
      data-tip={hint}
      data-keys={shortcut}
      aria-description={hint}
      {...rest}
      {...(disabled && OFF)}
    >
      {Icon && <Icon size={15} strokeWidth={1.75} />}
      {children}
    </button>
  );
}

type IconButtonProps = Plain & {
  icon: LucideIcon;
  /** Says what the button does, as its tooltip and accessible name. */
  label: string;
  shortcut?: string;
  /** For switches: whether it is on. */
  active?: boolean;
  small?: boolean;
  ref?: Ref<HTMLButtonElement>;
};

export function IconButton({ icon: Icon, label, shortcut, active, small, disabled, ...rest }: IconButtonProps) {
  return (
    <button
      type="button"
      className={`${css.icon} ${small ? css.small : ''}`}
      aria-pressed={active}
      {...tip(label, shortcut)}
      {...rest}
      {...(disabled && OFF)}
    >
      <Icon size={small ? 14 : 16} strokeWidth={1.75} />
    </button>
  );
}
