/** The menu's keys. There is no menu bar; its items are chosen by their keys alone. */

import { type MenuKey, SHELL } from '../wire.ts';
import { listen, tell } from './socket.ts';

/** With Ctrl these are for editing text, for closing or reloading the window, and for the developer's tools. */
const LEFT_TO_BROWSER = 'ACVXYZWRI';

export function watchKeys(): void {
  let keys: MenuKey[] = [];
  listen(SHELL.menuKeys, (_, next) => {
    if (Array.isArray(next)) keys = next;
  });
  addEventListener(
    'keydown',
    (event) => {
      const chosen = keys.findIndex((key) => isPressed(key, event));
      if (chosen < 0 && !opensBrowserPart(event)) return;
      if (isForField(event)) return;
      withhold(event, () => {
        if (chosen >= 0) tell(SHELL.menuKey, chosen);
      });
    },
    true,
  );
}

/** By key code, which also on an Arabic keyboard is that of the Latin letter. */
function isPressed(key: MenuKey, event: KeyboardEvent): boolean {
  return key.code === event.keyCode && key.shift === event.shiftKey && event.ctrlKey && !event.altKey && !event.metaKey;
}

/** Whether the browser would open a new window, its search bar, its history or the like. */
function opensBrowserPart(event: KeyboardEvent): boolean {
  const key = String.fromCharCode(event.keyCode);
  return event.ctrlKey && /[A-Z0-9]/.test(key) && !LEFT_TO_BROWSER.includes(key);
}

/** Whether the text field that has the focus can undo or redo something of its own. */
function isForField({ target, ctrlKey, shiftKey, keyCode }: KeyboardEvent): boolean {
  if (!ctrlKey || !(target instanceof HTMLElement)) return false;
  if (!target.isContentEditable && !target.matches('input, textarea')) return false;
  const key = String.fromCharCode(keyCode);
  if (key !== 'Z' && key !== 'Y') return false;
  return document.queryCommandEnabled(key === 'Z' && !shiftKey ? 'undo' : 'redo');
}

/** Keeps a key from the browser. The page sees it as ever, and `unused` is called when the page didn't act on it. */
function withhold(event: KeyboardEvent, unused: () => void): void {
  let used = false;
  event.preventDefault();
  Object.defineProperties(event, {
    defaultPrevented: { get: () => used },
    preventDefault: {
      value: () => {
        used = true;
      },
    },
  });
  setTimeout(() => {
    if (!used) unused();
  });
}
