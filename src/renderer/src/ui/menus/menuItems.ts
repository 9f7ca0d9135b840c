import type { MenuEntry, MenuItem } from '#shared/ui.ts';
import type { Lookup } from '#window/i18n/index.ts';
import { COMMANDS, type CommandId, isPossible, runCommand, shortcutFor } from '../commands.ts';

/** A command, perhaps with what is different about it here; or a row that only this menu has. */
export type MenuRow = CommandId | [CommandId, Partial<MenuEntry>] | MenuItem;

function entryOf(id: CommandId, t: Lookup): MenuEntry {
  const command = COMMANDS[id];
  return {
    label: t(command.label),
    shortcut: shortcutFor(id),
    disabled: !isPossible(command),
    run: () => runCommand(id),
  };
}

export function menuItems(rows: readonly MenuRow[], t: Lookup): MenuItem[] {
  return rows.map((row) => {
    if (row === 'separator') return row;
    if (typeof row === 'string') return entryOf(row, t);
    return Array.isArray(row) ? { ...entryOf(row[0], t), ...row[1] } : row;
  });
}
