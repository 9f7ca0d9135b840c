/** While a dialog of the window is open, the page takes no presses and no keys, and the host hears of them. */

import { SHELL_CHANNELS } from '../wire.ts';
import { listenToHost, tellHost } from './socket.ts';

/** A press counts once it is over: until then the window gets the focus by it. */
const PRESSES = ['click', 'auxclick', 'keydown'];
const OTHERS = ['pointerdown', 'mousedown', 'dblclick', 'contextmenu', 'wheel', 'dragover', 'drop'];

/** To be called before all who listen to the same events. */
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
