/** What the window does with keys and menu commands. */

import type { MenuCommand } from '#shared/bridge.ts';
import { withoutLamAlefSigns } from '#shared/text/letters.ts';
import { closeMenu, get } from '#window/state/store.ts';
import { runCommand, runShortcut } from '../commands.ts';
import { closeDialog, isDialogOpen } from '../dialogs/Dialogs.tsx';
import { comboOf } from '../parts/input/combos.ts';
import { controlWithKeys, giveKeyToPressed, isTyping } from './presses.ts';

/** The keys that operate a focused control, or lead to the next one. */
const CONTROL_KEYS = /^(shift\+)?(Tab|Space|Arrow\w+|Home|End)$/;
const CONTEXT_KEYS = ['ContextMenu', 'shift+F10'];

/** In a `select`, letters and digits find an option. */
const LETTERS = /^(shift\+)?(Key|Digit)/;

/**
 * Writes the single signs for lam and alef, which some keyboards type, as two letters: only those join with the letter
 * before.
 */
export function replaceLamAlefSigns(event: InputEvent): void {
  const { data, cancelable } = event;
  const letters = withoutLamAlefSigns(data ?? '');
  if (!data || letters === data || !cancelable) return;
  event.preventDefault();
  document.execCommand('insertText', false, letters);
}

/** Opens the context menu of the focused control, or else that of the picked clip. */
function openMenuFor(control: HTMLElement): void {
  const { left: clientX, bottom: clientY } = control.getBoundingClientRect();
  control.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true, clientX, clientY }));
  if (!get().menu) import('../menus/pickedMenu.ts').then((menu) => menu.openPickedMenu());
}

export function onKey(event: KeyboardEvent): void {
  const { target, key } = event;
  if (isDialogOpen()) {
    if (key === 'Escape') closeDialog();
    return;
  }
  if (!(target instanceof HTMLElement)) return;
  const combo = comboOf(event);
  if (target.matches('select, [type="color"]') && LETTERS.test(combo)) return;
  const control = controlWithKeys(target);
  if (control) {
    if (key === 'Escape') control.blur();
    if (key === 'Escape' || isTyping(control) || CONTROL_KEYS.test(combo)) return;
  }
  if (CONTEXT_KEYS.includes(combo)) openMenuFor(target);
  // After a command, the entries of an open menu may no longer be true.
  else if (giveKeyToPressed(event, control) || runShortcut(event)) closeMenu();
  else return;
  event.preventDefault();
}

export function onMenu(command: MenuCommand): void {
  // These act on the field being typed in, when there is one.
  const isHistory = command === 'undo' || command === 'redo';
  if (isHistory && isTyping(document.activeElement)) document.execCommand(command);
  // Behind a dialog, nobody would see what undo and redo change.
  else if (!isHistory || !isDialogOpen()) runCommand(command);
}
