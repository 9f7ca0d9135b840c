/** The bridge to the host, installed in the page before its own code runs. */

import type { Bridge } from '#shared/bridge.ts';
import { assetUrl } from '#shared/mediaUrl.ts';

declare global {
  var zaverel: Bridge;
}

export const api: Bridge = globalThis.zaverel;

/** When a file was last written; 0 when that can't be found out, so that no older picture is shown from a cache. */
export async function timeOfFile(path: string): Promise<number> {
  const [file = null] = await api.fileStates([path]);
  return file === null || file === 'silent' ? 0 : file.modified;
}

/** The address of a file that is no media item, as the file is now. */
export async function fileUrl(path: string): Promise<string> {
  return assetUrl({ path, modified: await timeOfFile(path) });
}

/** The message of an error for the user, without the words that the desktop shell puts before it. */
export function reasonOf(error: unknown): string {
  const text = error instanceof Error ? error.message : String(error);
  return text.replace(/^Error invoking remote method '[^']*': (\w*Error: )?/, '');
}
