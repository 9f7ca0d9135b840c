/** Where the files of the shipped sound pack are. */

import { PACK_SOUNDS } from '#shared/sound/pack.ts';
import { api } from '../api.ts';

let packDir: Promise<string> | null = null;

/** The host is asked once, and again only after it failed to answer. */
function askFolder(): Promise<string> {
  packDir ??= api.sfxPackDir().catch((error) => {
    packDir = null;
    throw error;
  });
  return packDir;
}

/** The file of a pack sound; null for what isn't one. */
export async function packSoundPath(id: string): Promise<string | null> {
  const sound = PACK_SOUNDS.find((one) => one.id === id);
  return sound ? `${await askFolder()}/${sound.file}` : null;
}
