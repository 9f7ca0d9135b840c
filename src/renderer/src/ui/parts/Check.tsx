/** A switch with its words beside it. */

import css from './Check.module.css';

type CheckProps = {
  label: string;
  checked: boolean;
  onChange: (checked: boolean) => void;
  /** Of the switches of one group, only one is on. */
  group?: string;
};

export function Check({ label, checked, onChange, group }: CheckProps) {
  return (
    <label className={css.check}>
      <input
        type={group ? 'radio' : 'checkbox'}
        name={group}
        checked={checked}
        onChange={(event) => onChange(event.currentTarget.checked)}
      />
      <span>{label}</span>
    </label>
  );
}
