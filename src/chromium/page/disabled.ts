/** While a dialog of the window is open, the page ignores clicks and keys, and reports them to the host. */

import { SHELL_CHANNELS } from '../wire.ts';
import { listenToHost, tellHost } from './socket.ts';

/** A click is reported when it ends: until then it gives the window the focus. */
const PRESSES = ['click', 'auxclick', 'keydown'];
const OTHERS = ['pointerdown', 'mousedown', 'dblclick', 'contextmenu', 'wheel', 'dragover', 'drop'];

/** Call this before anything else listens to the same events. */
export function watchDisabled(): void {
  let isEnabled = true;
  listenToHost(SHELL_CHANNELS.enabled, (_, next) => {
    isEnabled = next === true;
  });
  const refuse = (event: Event) => {
    if (isEnabled) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (PRESSES.includes(event.type)) tellHost(SHELL_CHANNELS.refused);
  };
  for (const type of [...PRESSES, ...OTHERS]) addEventListener(type, refuse, { capture: true, passive: false });
}
