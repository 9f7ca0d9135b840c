/** The beats of media files' sounds. */

import type { BeatsResult } from '#shared/media.ts';
import type { Asset } from '#shared/project.ts';
import { list, number, record } from '#shared/shape.ts';
import { BEAT_RATE, findBeats, listenForRises, type Rises } from '#shared/sound/findBeats.ts';
import { cachedRecord } from './cachedRecord.ts';
import { hearFile } from './hear.ts';

const BEATS = record<BeatsResult>({ bpm: number, times: list(number), strong: list(number) }, {});

/** Null for a file without sound, or whose sound can't be read. */
export async function makeBeats(asset: Asset): Promise<BeatsResult | null> {
  if (!asset.hasAudio) return null;
  return cachedRecord(asset, '-beats-v4.json', BEATS, async () => {
    const rises: Rises = { all: [], low: [] };
    return (await hearFile(asset, BEAT_RATE, listenForRises(rises))) ? findBeats(rises) : null;
  });
}
