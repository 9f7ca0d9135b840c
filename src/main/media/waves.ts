/** How loud the tones of media files are, for the sound waves that dance to them. */

import { writeFile } from 'node:fs/promises';
import type { Asset } from '#shared/project.ts';
import { measureBands, WAVE_RATE } from '#shared/sound/bands.ts';
import { cached } from './cache.ts';
import { hearFile } from './hear.ts';

/** The path of the file's bands, as `measureBands` gives them; null for a file whose sound can't be read. */
export async function makeWave(asset: Asset): Promise<string | null> {
  if (!asset.hasAudio) return null;
  return cached(asset, '-wave.bin', async (unfinished) => {
    const { hear, finish } = measureBands();
    if (!(await hearFile(asset, WAVE_RATE, hear))) return false;
    await writeFile(unfinished, finish());
    return true;
  });
}
