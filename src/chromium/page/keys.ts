/** Handles keys: those of the menu go to the host, and most others are kept from the browser. There is no menu bar. */

import { type MenuKey, SHELL_CHANNELS } from '../wire.ts';
import { listenToHost, tellHost } from './socket.ts';

/** The only keys that the browser gets. Others would open its own pages and bars, or zoom. */
const BROWSER_KEYS = [
  // Typing, and moving within a text and between controls. One key can type two Arabic letters.
  /^(shift\+)?(.|[^ -~]+|Enter|Tab|Backspace|Delete|Insert|Home|End|Page\w+|Arrow\w+|Dead|Process|Unidentified)$/u,
  /^ctrl\+(shift\+)?(Backspace|Delete|Insert|Home|End|Arrow\w+|V|Z)$/,
  /^ctrl\+[ACXY]$/,
  // Closing a list, a dialog or the window, and opening a context menu. Ctrl+W closes nothing: W trims.
  /^(Escape|alt\+F4|ContextMenu|shift\+F10)$/,
  // Full screen, and the developer's tools.
  /^(F11|ctrl\+shift\+I)$/,
];

export function watchKeys(): void {
  let keys: MenuKey[] = [];
  listenToHost(SHELL_CHANNELS.menuKeys, (_, next) => {
    if (Array.isArray(next)) keys = next;
  });
  addEventListener(
    'keydown',
    (event) => {
      const chosen = keys.findIndex((key) => isPressed(key, event));
      if (chosen < 0 && isForBrowser(event)) return;
      if (isForField(event)) return;
      withhold(event, () => {
        if (chosen >= 0) tellHost(SHELL_CHANNELS.menuKey, chosen);
      });
    },
    true,
  );
}

/** Compares key codes, which are those of Latin letters on an Arabic keyboard too. */
function isPressed(key: MenuKey, event: KeyboardEvent): boolean {
  return key.code === event.keyCode && key.shift === event.shiftKey && event.ctrlKey && !event.altKey && !event.metaKey;
}

function isForBrowser({ key, keyCode, ctrlKey, altKey, metaKey, shiftKey }: KeyboardEvent): boolean {
  const held = [ctrlKey && 'ctrl+', altKey && 'alt+', metaKey && 'meta+', shiftKey && 'shift+'];
  const latin = String.fromCharCode(keyCode);
  const pressed = ctrlKey && /[A-Z]/.test(latin) ? latin : key;
  const combo = [...held.filter(Boolean), pressed].join('');
  return BROWSER_KEYS.some((keys) => keys.test(combo));
}

/** Whether the key is an undo or redo that the focused text field can do itself. */
function isForField({ target, ctrlKey, shiftKey, keyCode }: KeyboardEvent): boolean {
  if (!ctrlKey || !(target instanceof HTMLElement)) return false;
  if (!target.isContentEditable && !target.matches('input, textarea')) return false;
  const key = String.fromCharCode(keyCode);
  if (key !== 'Z' && key !== 'Y') return false;
  return document.queryCommandEnabled(key === 'Z' && !shiftKey ? 'undo' : 'redo');
}

/** Keeps a key from the browser. The page still gets it, and `unused` is called when the page didn't use it. */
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
