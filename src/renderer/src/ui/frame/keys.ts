/** What the window does with keys, menu commands and the keyboard focus. */

import type { MenuCommand } from '#shared/bridge.ts';
import { closeMenu, get } from '#window/state/store.ts';
import { runCommand, runShortcut } from '../commands.ts';
import { closeDialog, dialogOpen } from '../dialogs/Dialogs.tsx';
import { openPickedMenu } from '../menus/pickedMenu.ts';
import { comboOf } from '../parts/combos.ts';

/** The keys that work a control, or lead to the next one. */
const CONTROL_KEYS = /^(shift\+)?(Tab|Space|Arrow\w+|Home|End)$/;
const CONTEXT_KEYS = ['ContextMenu', 'shift+F10'];

/** Whether an element takes typing. */
function isTyping(target: EventTarget | null): boolean {
  if (!(target instanceof HTMLElement)) return false;
  const typed = 'textarea, select, input:not([type="range"], [type="checkbox"], [type="color"])';
  return target.isContentEditable || target.matches(typed);
}

/** A pressed colour field: its picker needs the focus, but the keys are the editor's. */
let pressed: Element | null = null;

/** What was pressed must not keep the keyboard, or Space and the arrows would act on it instead of on the editor. */
export function dropFocus(): void {
  const focused = document.activeElement;
  if (!(focused instanceof HTMLElement) || isTyping(focused) || focused.closest('[role="menu"]')) return;
  if (focused.matches('input[type="color"]')) pressed = focused;
  else focused.blur();
}

/** Asks for the menu of the control that has the keyboard; where there is none, for that of the picked clip. */
function openMenuFor(control: HTMLElement): void {
  const { left: clientX, bottom: clientY } = control.getBoundingClientRect();
  control.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true, clientX, clientY }));
  if (!get().menu) openPickedMenu();
}

export function onKey(event: KeyboardEvent): void {
  const { target, key } = event;
  if (dialogOpen()) {
    if (key === 'Escape') closeDialog();
    return;
  }
  if (!(target instanceof HTMLElement)) return;
  if (target !== pressed) pressed = null;
  const combo = comboOf(event);
  // Focus that is still there was set by key.
  if (target !== document.body && target !== pressed) {
    if (key === 'Escape') target.blur();
    if (key === 'Escape' || isTyping(target) || CONTROL_KEYS.test(combo)) return;
  }
  if (CONTEXT_KEYS.includes(combo)) openMenuFor(target);
  // What a menu offers holds no longer after a command.
  else if (runShortcut(event)) closeMenu();
  else return;
  event.preventDefault();
}

export function onMenu(command: MenuCommand): void {
  // These act on the field being typed in, when there is one.
  const inField = (command === 'undo' || command === 'redo') && isTyping(document.activeElement);
  if (inField) document.execCommand(command);
  else runCommand(command);
}
