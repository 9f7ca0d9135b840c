/** The bridge to the host, installed in the page before its own code runs. */

import type { Bridge } from '#shared/bridge.ts';

declare global {
  var zaverel: Bridge;
}

export const api: Bridge = globalThis.zaverel;

/** What went wrong, in words for the user: without those that the desktop shell puts before a request's error. */
export function reasonOf(error: unknown): string {
  const text = error instanceof Error ? error.message : String(error);
  return text.replace(/^Error invoking remote method '[^']*': (\w*Error: )?/, '');
}
