/**
 * Every command of the editor. Keys, menus and buttons are lists of their ids. Each subject keeps its own commands in
 * its room, and is named here once.
 */

import type { LucideIcon } from 'lucide-react';
import * as store from '#window/state/store.ts';
import { frameCommands } from './frame/commands.ts';
import { comboLabel, comboOf, type KeyPress, normalise } from './parts/input/combos.ts';
import type { Command } from './parts/input/command.ts';
import { timelineCommands } from './timeline/commands.ts';
import { keyCommands } from './timeline/keys/commands.ts';
import { viewerCommands } from './viewer/commands.ts';

/** By the tabs of the shortcuts dialog. */
export const GROUPS = {
  timeline: { ...timelineCommands, ...keyCommands },
  player: viewerCommands,
  basic: frameCommands,
};

const ALL = { ...GROUPS.timeline, ...GROUPS.player, ...GROUPS.basic };

export type CommandId = keyof typeof ALL;
/** A command with an icon, which makes it a button. */
export type ButtonId = { [Id in CommandId]: (typeof ALL)[Id] extends { icon: LucideIcon } ? Id : never }[CommandId];

export const COMMANDS: Readonly<Record<CommandId, Command> & Record<ButtonId, { icon: LucideIcon }>> = ALL;

let byCombo: Map<string, Command> | undefined;

function commandOn(combo: string): Command | undefined {
  byCombo ??= new Map(
    Object.values<Command>(COMMANDS).flatMap((command) => command.keys?.map((key) => [normalise(key), command]) ?? []),
  );
  return byCombo.get(combo);
}

export function isPossible({ possible }: Command): boolean {
  return possible?.(store.get()) !== false;
}

export function runCommand(id: CommandId): void {
  const command = COMMANDS[id];
  if (isPossible(command)) command.run();
}

/** Runs the command of a key; returns whether the key has one. */
export function runShortcut(event: KeyPress & Pick<KeyboardEvent, 'repeat'>): boolean {
  const command = commandOn(comboOf(event));
  if (!command) return false;
  if ((!event.repeat || command.repeat) && isPossible(command)) command.run();
  return true;
}

/** The key of a command, as its menus and tooltips show it. */
export function shortcutFor(id: CommandId): string {
  const [combo] = COMMANDS[id].keys ?? [];
  return combo ? comboLabel(combo) : '';
}
