/** The beats of media files' sounds. */

import { availableParallelism } from 'node:os';
import type { BeatsResult } from '#shared/media.ts';
import type { Asset } from '#shared/project.ts';
import { list, number, record } from '#shared/shape.ts';
import { BEAT_RATE, findBeats, listenForRises } from '#shared/sound/findBeats.ts';
import { ffmpeg, lineFor } from './analysis.ts';
import { cachedRecord } from './cachedRecord.ts';
import { onFileClock } from './exportArgs.ts';
import { succeeded } from './programs.ts';
import { inputOf } from './source.ts';

const BEATS = record<BeatsResult>({ bpm: number, times: list(number), strong: list(number) }, {});

const inLine = lineFor(availableParallelism());

/** Null for a file without sound, or whose sound can't be read. */
export async function makeBeats(asset: Asset): Promise<BeatsResult | null> {
  if (!asset.hasAudio) return null;
  const { heard = 0, clock } = asset;
  const filters = onFileClock(BEAT_RATE, clock?.read);
  const sound = ['-map', `0:a:${heard}`, '-af', filters, '-ac', '1', '-f', 'f32le', '-'];
  return cachedRecord(asset, '-beats-v3.json', BEATS, async () => {
    const rises: number[] = [];
    const hear = listenForRises(rises);
    let rest: Uint8Array = Buffer.alloc(0);
    // Each piece is counted as it comes, and the host answers others in between.
    const onStdout = (chunk: Buffer) => {
      const bytes = Buffer.concat([rest, chunk]);
      const whole = bytes.length - (bytes.length % Float32Array.BYTES_PER_ELEMENT);
      hear(new Float32Array(new Uint8Array(bytes.subarray(0, whole)).buffer));
      rest = bytes.subarray(whole);
    };
    const result = await inLine(() => ffmpeg([...inputOf(asset.path), ...sound], { onStdout }));
    return succeeded(result) ? findBeats(rises) : null;
  });
}
