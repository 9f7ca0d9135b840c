/** The bridge to the host, installed in the page before its own code runs. */

import type { Bridge } from '#shared/bridge.ts';

declare global {
  var zaverel: Bridge;
}

export const api: Bridge = globalThis.zaverel;
