/** The bridge to the host, installed in the page before its own code runs. */

import type { Bridge } from '#shared/bridge.ts';
import { assetUrl } from '#shared/mediaUrl.ts';

declare global {
  var zaverel: Bridge;
}

export const api: Bridge = globalThis.zaverel;

/** When a file was written last. One that can't be had has 0, which is a time too: nobody may show it from a cache. */
export async function timeOfFile(path: string): Promise<number> {
  const [file = null] = await api.fileStates([path]);
  return file === null || file === 'silent' ? 0 : file.modified;
}

/** The address of a file that is no media item, as the file is now. */
export async function fileUrl(path: string): Promise<string> {
  return assetUrl({ path, modified: await timeOfFile(path) });
}

/** What went wrong, in words for the user: without those that the desktop shell puts before a request's error. */
export function reasonOf(error: unknown): string {
  const text = error instanceof Error ? error.message : String(error);
  return text.replace(/^Error invoking remote method '[^']*': (\w*Error: )?/, '');
}
