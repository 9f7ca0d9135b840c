/** A switch with its words beside it. */

import css from './Check.module.css';

type CheckProps = {
  label: string;
  checked: boolean;
  onChange: (checked: boolean) => void;
  /** Of the switches of one group, only one is on. */
  group?: string;
  /** Says more about it, or why it can't be switched. */
  hint?: string;
  disabled?: boolean;
};

export function Check({ label, checked, onChange, group, hint, disabled }: CheckProps) {
  return (
    <label className={css.check} data-tip={hint}>
      <input
        type={group ? 'radio' : 'checkbox'}
        name={group}
        checked={checked}
        disabled={disabled}
        aria-description={hint}
        onChange={(event) => onChange(event.currentTarget.checked)}
      />
      <span>{label}</span>
    </label>
  );
}
