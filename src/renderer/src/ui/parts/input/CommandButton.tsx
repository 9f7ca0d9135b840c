import { useT } from '#window/i18n/index.ts';
import { useStore } from '#window/state/store.ts';
import { type ButtonId, COMMANDS, shortcutFor } from '../../commands.ts';
import { IconButton } from '../controls/Button.tsx';

/** The button of a command: its icon, with its name and key as the tooltip. */
export function CommandButton({ id, small }: { id: ButtonId; small?: boolean }) {
  const t = useT();
  const { icon, label, run, repeat, active, possible } = COMMANDS[id];
  const isActive = useStore((state) => active?.(state));
  const disabled = useStore((state) => possible?.(state) === false);
  return (
    <IconButton
      small={small}
      icon={icon}
      label={t(label)}
      shortcut={shortcutFor(id)}
      active={isActive}
      disabled={disabled}
      data-repeats={repeat}
      onClick={() => run()}
    />
  );
}
