/** Sends requests for new windows and other addresses to the host, which decides about them. */

import { SHELL_CHANNELS } from '../wire.ts';
import { tellHost } from './socket.ts';

export function sendLinksToHost(): void {
  window.open = (address) => {
    if (address) tellHost(SHELL_CHANNELS.open, new URL(address, location.href).href);
    return null;
  };
  addEventListener('click', (event) => {
    const link = event.target instanceof Element ? event.target.closest<HTMLAnchorElement>('a[href]') : null;
    const opensWindow = link?.target === '_blank' || event.ctrlKey || event.shiftKey;
    if (!link || !opensWindow || event.defaultPrevented) return;
    event.preventDefault();
    tellHost(SHELL_CHANNELS.open, link.href);
  });
  navigation.addEventListener('navigate', (event) => {
    const { destination, navigationType, downloadRequest, cancelable } = event;
    if (destination.sameDocument || navigationType === 'reload' || downloadRequest !== null || !cancelable) return;
    event.preventDefault();
    tellHost(SHELL_CHANNELS.navigate, destination.url);
  });
}
