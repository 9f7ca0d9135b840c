/** Buttons with words, and buttons that are only an icon. */

import type { LucideIcon } from 'lucide-react';
import type { ButtonHTMLAttributes, Ref } from 'react';
import css from './Button.module.css';
import { tip } from './Tooltip.tsx';

type Plain = Omit<ButtonHTMLAttributes<HTMLButtonElement>, 'title' | 'className'>;

type ButtonProps = Plain & {
  /** "primary" is the one thing a panel is for; "danger" takes something away. */
  look?: 'plain' | 'primary' | 'danger' | 'quiet';
  icon?: LucideIcon;
  hint?: string;
  shortcut?: string;
};

export function Button({ look = 'plain', icon: Icon, hint, shortcut, children, ...rest }: ButtonProps) {
  return (
    <button
      type="button"
      className={`${css.button} ${css[look]}`}
      data-look={look}
      {...(hint && tip(hint, shortcut))}
      {...rest}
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

export function IconButton({ icon: Icon, label, shortcut, active, small, ...rest }: IconButtonProps) {
  return (
    <button
      type="button"
      className={`${css.icon} ${small ? css.small : ''}`}
      aria-pressed={active}
      {...tip(label, shortcut)}
      {...rest}
    >
      <Icon size={small ? 14 : 16} strokeWidth={1.75} />
    </button>
  );
}
