/** What the window does with keys, menu commands and the keyboard focus. */

import type { MenuCommand } from '#shared/bridge.ts';
import { withoutLamAlefSigns } from '#shared/text/letters.ts';
import { closeMenu, get } from '#window/state/store.ts';
import { runCommand, runShortcut } from '../commands.ts';
import { closeDialog, isDialogOpen } from '../dialogs/Dialogs.tsx';
import { comboOf } from '../parts/input/combos.ts';

/** The keys that work a control, or lead to the next one. */
const CONTROL_KEYS = /^(shift\+)?(Tab|Space|Arrow\w+|Home|End)$/;
const CONTEXT_KEYS = ['ContextMenu', 'shift+F10'];

/** In a list of choices these find one by how it begins. */
const LETTERS = /^(shift\+)?(Key|Digit)/;

/** Whether an element takes typing. */
export function isTyping(target: EventTarget | null): boolean {
  if (!(target instanceof HTMLElement)) return false;
  const typed = 'textarea, input:not([type="range"], [type="checkbox"], [type="radio"], [type="color"])';
  return target.isContentEditable || target.matches(typed);
}

/** What is typed and pasted comes as the letters that join. */
export function replaceLamAlefSigns(event: InputEvent): void {
  const { data, cancelable } = event;
  const letters = withoutLamAlefSigns(data ?? '');
  if (!data || letters === data || !cancelable) return;
  event.preventDefault();
  document.execCommand('insertText', false, letters);
}

/** A pressed list of choices or colour field: what it opens needs the focus, but the keys are the editor's. */
let pressedControl: Element | null = null;

/** An open list can keep the button's release for itself. */
export function notePress({ target }: Event): void {
  if (target instanceof HTMLSelectElement) pressedControl = target;
}

/** What was pressed must not keep the keyboard, or Space and the arrows would act on it instead of on the editor. */
export function dropFocus(): void {
  const focused = document.activeElement;
  if (!(focused instanceof HTMLElement) || isTyping(focused) || focused.closest('[role="menu"]')) return;
  if (focused.matches('select, input[type="color"]')) pressedControl = focused;
  else focused.blur();
}

/** Pressed by its words, a control gets the focus only once the click is over. */
export function dropLabelFocus({ target, detail }: MouseEvent): void {
  const control = target instanceof Element ? target.closest('label')?.control : null;
  if (control && detail > 0) setTimeout(() => document.activeElement === control && dropFocus());
}

/** Asks for the menu of the control that has the keyboard; where there is none, for that of the picked clip. */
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
  if (target !== pressedControl) pressedControl = null;
  const combo = comboOf(event);
  // Focus that is still there was set by key.
  if (target !== document.body && target !== pressedControl) {
    if (key === 'Escape') target.blur();
    const isOwn = CONTROL_KEYS.test(combo) || (target.matches('select') && LETTERS.test(combo));
    if (key === 'Escape' || isTyping(target) || isOwn) return;
  }
  // Its list is closed by now, and letters would still find a choice in it.
  if (pressedControl instanceof HTMLSelectElement) pressedControl.blur();
  if (CONTEXT_KEYS.includes(combo)) openMenuFor(target);
  // What a menu offers holds no longer after a command.
  else if (runShortcut(event)) closeMenu();
  else return;
  event.preventDefault();
}

export function onMenu(command: MenuCommand): void {
  // These act on the field being typed in, when there is one.
  const isHistory = command === 'undo' || command === 'redo';
  if (isHistory && isTyping(document.activeElement)) document.execCommand(command);
  // Nobody sees what would change behind a dialog.
  else if (!isHistory || !isDialogOpen()) runCommand(command);
}
