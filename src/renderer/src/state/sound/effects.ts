/** Bringing the sounds of the library into a project, as media files like any other. */

import { SFX, SFX_VERSION, sfxSamples } from '#shared/sound/effects.ts';
import { PACK_SOUNDS } from '#shared/sound/pack.ts';
import { withSilentEnd } from '#shared/sound/synth.ts';
import { wavBytes } from '#shared/sound/wav.ts';
import { api } from '../api.ts';
import { get, isStillOpen } from '../core.ts';
import { importNamed } from '../media/media.ts';
import { packSoundPath } from './pack.ts';

/** The names of the sound files that the editor generates begin with this. */
const MADE = 'qirvane-sfx-';
/** The folder of the shipped pack. */
const PACK = 'varnick';

/** Whether a file is one of the library's sounds. */
export function isLibrarySound(path: string): boolean {
  return path.split(/[\\/]/).some((name) => name === PACK || name.startsWith(MADE));
}

/** The file of a sound. A generated one is written the first time it is needed. */
async function soundFile(id: string): Promise<string | null> {
  const samples = sfxSamples(id);
  if (!samples) return packSoundPath(id);
  return api.writeSfx(`${MADE}${id}-v${SFX_VERSION}.wav`, wavBytes(withSilentEnd(samples)));
}

/** Imports a sound; returns its media item's id, or null when there is no such sound, or no file of it. */
export async function sfxAsset(id: string): Promise<string | null> {
  const sound = SFX.find((row) => row.id === id) ?? PACK_SOUNDS.find((row) => row.id === id);
  if (!sound) return null;
  const { project } = get();
  const path = await soundFile(id).catch(() => null);
  if (!path || !isStillOpen(project)) return null;
  return importNamed(path, sound.name[get().lang]);
}
