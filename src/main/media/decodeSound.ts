/** Decodes the sound of media files piece by piece, since a file may last for hours. */

import type { Asset } from '#shared/project.ts';
import { fileClockFilters, hasSucceeded, inFfmpegQueue, runFfmpeg } from './ffmpeg.ts';
import { inputArgs } from './source.ts';

/** Calls `onSamples` with the sound in one channel, at `rate` samples a second. Returns whether it could be read. */
export async function decodeSound(
  { path, heard = 0, clock }: Asset,
  rate: number,
  onSamples: (samples: Float32Array) => void,
): Promise<boolean> {
  const sound = ['-map', `0:a:${heard}`, '-af', fileClockFilters(rate, clock?.read), '-ac', '1', '-f', 'f32le', '-'];
  let rest: Uint8Array = Buffer.alloc(0);
  // Each piece is handled when it arrives, so that the host can answer other requests in between.
  const onStdout = (chunk: Buffer) => {
    const bytes = Buffer.concat([rest, chunk]);
    const whole = bytes.length - (bytes.length % Float32Array.BYTES_PER_ELEMENT);
    onSamples(new Float32Array(new Uint8Array(bytes.subarray(0, whole)).buffer));
    rest = bytes.subarray(whole);
  };
  return hasSucceeded(await inFfmpegQueue(() => runFfmpeg([...inputArgs(path), ...sound], { onStdout })));
}
