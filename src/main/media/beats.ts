/** Finds the beats of media files. The analysis itself is shared/sound/findBeats.ts. */

import type { BeatsResult } from '#shared/media.ts';
import type { Asset } from '#shared/project.ts';
import { list, number, record } from '#shared/shape.ts';
import { BEAT_RATE, findBeats, measureFlux, type SpectralFlux } from '#shared/sound/findBeats.ts';
import { cachedRecord } from './cachedRecord.ts';
import { decodeSound } from './decodeSound.ts';

const BEATS = record<BeatsResult>({ bpm: number, times: list(number), strong: list(number) }, {});

/** Returns null when the file has no sound, or it can't be read. */
export async function makeBeats(asset: Asset): Promise<BeatsResult | null> {
  if (!asset.hasAudio) return null;
  return cachedRecord(asset, '-beats-v4.json', BEATS, async () => {
    const rises: SpectralFlux = { all: [], low: [] };
    return (await decodeSound(asset, BEAT_RATE, measureFlux(rises))) ? findBeats(rises) : null;
  });
}
