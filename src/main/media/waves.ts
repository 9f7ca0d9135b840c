/** Measures the frequency bands of media files, for animated sound waves. */

import { writeFile } from 'node:fs/promises';
import type { Asset } from '#shared/project.ts';
import { measureBands, WAVE_RATE } from '#shared/sound/bands.ts';
import { cachedFile } from './cache.ts';
import { decodeSound } from './decodeSound.ts';

/** Returns the path of a file with the result of `measureBands`; null when the sound can't be read. */
export async function makeWave(asset: Asset): Promise<string | null> {
  if (!asset.hasAudio) return null;
  return cachedFile(asset, '-wave.bin', async (unfinished) => {
    const { hear, finish } = measureBands();
    if (!(await decodeSound(asset, WAVE_RATE, hear))) return false;
    await writeFile(unfinished, finish());
    return true;
  });
}
