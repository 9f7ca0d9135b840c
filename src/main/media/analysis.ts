/** Makes what the timeline shows and measures of a media file: thumbnail, film strip, waveform and loudness. */

import { writeFile } from 'node:fs/promises';
import { setTimeout as pause } from 'node:timers/promises';
import type { LevelsResult, PeaksResult, ThumbStrip, ThumbsResult } from '#shared/media.ts';
import type { Asset } from '#shared/project.ts';
import { freeBytes } from '../disk.ts';
import { fileExists } from '../wholeFile.ts';
import { cachedFile } from './cache.ts';
import { fileClockFilters, hasSucceeded, inFfmpegQueue, runFfmpeg, TICK } from './ffmpeg.ts';
import { inputArgs } from './source.ts';

/** With less free space than this, in bytes, a job may have failed because the disk is full. */
const FULL_DISK = 8 << 20;
const NEXT_LOOK = 2000;

/** Repeats a job that failed on a full disk once there is room. Only for results that nothing has to wait for. */
async function retryOnceThereIsRoom(make: () => Promise<string | null>): Promise<string | null> {
  for (;;) {
    // There may be room again just after the attempt has failed.
    const wasFull = await isDiskFull();
    const made = await make();
    if (made || !(wasFull || (await isDiskFull()))) return made;
    do await pause(NEXT_LOOK, null, { ref: false });
    while (await isDiskFull());
  }
}

async function isDiskFull(): Promise<boolean> {
  return (await freeBytes()) < FULL_DISK;
}

/** Limits the cores and the memory that each job takes for a large picture. */
const DECODER_THREADS = ['-threads', '4'];

/** Writes one JPEG, whatever the file's name ends in. */
const JPEG = ['-c:v', 'mjpeg', '-f', 'image2', '-update', '1'];

/** Makes the thumbnail of a media item that has none, which is quick; else its film strip, which takes long. */
export async function makeThumbs(asset: Asset): Promise<ThumbsResult> {
  if (asset.kind === 'audio') return {};
  const thumb = asset.thumb ? null : await makeThumb(asset);
  if (thumb) return { thumb };
  const strip = await makeStrip(asset);
  return strip ? { strip } : {};
}

/** The file that the window plays: the thumbnail then has the same colours. */
function shownFile({ path, proxyPath }: Asset): string[] {
  return inputArgs(proxyPath ?? path);
}

const THUMB_WIDTH = 320;

function makeThumb(asset: Asset): Promise<string | null> {
  const height = Math.max(2, 2 * Math.round((THUMB_WIDTH * asset.height) / asset.width / 2));
  const small = `scale=${THUMB_WIDTH}:${height}`;
  // JPEGs have no transparency. On grey, both dark and bright logos are visible.
  const overGrey = `${small}[own];color=0x6b7078:s=${THUMB_WIDTH}x${height}[grey];[grey][own]overlay=format=rgb`;
  const picture = ['-frames:v', '1', '-vf', asset.kind === 'image' ? overGrey : small, '-q:v', '4', ...JPEG];
  // The first frame is often black, but there may be no other.
  const times = asset.kind === 'video' ? [Math.min(1, asset.duration / 10), 0] : [0];
  const make = async (unfinished: string) => {
    for (const time of times) {
      // With "-ss 0", ffmpeg finds no frame in a JPEG.
      const from = time > 0 ? ['-ss', time.toFixed(3)] : [];
      const args = [...DECODER_THREADS, ...from, ...shownFile(asset), ...picture, unfinished];
      if (hasSucceeded(await inFfmpegQueue(() => runFfmpeg(args))) && (await fileExists(unfinished))) return true;
    }
    return false;
  };
  return retryOnceThereIsRoom(() => cachedFile(asset, '-thumb.jpg', make));
}

const TILE_HEIGHT = 54;
const TILES = 160;

/** If tiles are at least this far apart, in seconds, only key frames are decoded. */
const KEY_FRAMES_DO = 2;
const KEY_FRAMES = ['-discard', 'nokey', '-skip_frame', 'nokey'];
/** Skips frames and filters whose loss can't be seen at a tile's size. */
const FAST_DECODING = ['-skip_frame', 'noref', '-skip_loop_filter', 'all'];

async function makeStrip(asset: Asset): Promise<ThumbStrip | null> {
  const { kind, duration, width, height } = asset;
  if (kind !== 'video' || !(duration > 0 && width > 0 && height > 0)) return null;

  const tileW = Math.max(2, 2 * Math.round((TILE_HEIGHT * width) / height / 2));
  const interval = Math.max(0.5, duration / TILES);
  const count = Math.max(1, Math.ceil(duration / interval));
  // The picture can end before the sound. Its last frame then fills the remaining tiles.
  const lasting = 'tpad=stop=-1:stop_mode=clone';
  const tiles = `${lasting},fps=1/${interval.toFixed(6)},scale=${tileW}:${TILE_HEIGHT},${TICK},tile=${count}x1`;
  const decoding = [...DECODER_THREADS, ...(interval >= KEY_FRAMES_DO ? KEY_FRAMES : FAST_DECODING)];
  const picture = ['-an', '-vf', tiles, '-frames:v', '1', '-q:v', '5', ...JPEG];
  const make = async (unfinished: string) =>
    hasSucceeded(await inFfmpegQueue(() => runFfmpeg([...decoding, ...shownFile(asset), ...picture, unfinished])));
  const path = await retryOnceThereIsRoom(() => cachedFile(asset, '-strip.jpg', make));
  return path ? { path, count, tileW, tileH: TILE_HEIGHT, interval } : null;
}

const BUCKET = 160;
const PEAK_RATE = 8000;
const LEVEL_RATE = 16000;

/** The loudest sample of every 20 ms, 0 to 255. */
export async function makePeaks(asset: Asset): Promise<PeaksResult | null> {
  const loudest = (samples: Int16Array) => {
    let peak = 0;
    for (const sample of samples) peak = Math.max(peak, Math.abs(sample));
    return Math.min(255, Math.round((peak * 255) / 32768));
  };
  const path = await retryOnceThereIsRoom(() => measure(asset, '-peaks.bin', PEAK_RATE, loudest));
  return path ? { path, perSecond: PEAK_RATE / BUCKET } : null;
}

/** Removes what is lower than a voice: with a mains hum, no pause would be quiet. */
const WITHOUT_HUM = 'asubcut=80:order=6';

/** The loudness of every 10 ms in dB, -100 to 0. */
export async function makeLevels(asset: Asset): Promise<LevelsResult | null> {
  const loudness = (samples: Int16Array) => {
    let sum = 0;
    for (const sample of samples) sum += sample * sample;
    const level = Math.sqrt(sum / samples.length) / 32768;
    return Math.round(20 * Math.log10(Math.max(0.00001, level)));
  };
  const path = await measure(asset, '-levels-v2.bin', LEVEL_RATE, loudness, WITHOUT_HUM);
  return path ? { path, perSecond: LEVEL_RATE / BUCKET } : null;
}

/** Writes one byte for every bucket of the file's sound, mixed down to one channel. */
async function measure(
  asset: Asset,
  ending: string,
  rate: number,
  byteOf: (samples: Int16Array) => number,
  filter = 'anull',
): Promise<string | null> {
  if (!asset.hasAudio) return null;
  const { heard = 0, clock } = asset;
  const filters = `${fileClockFilters(rate, clock?.read)},${filter}`;
  const sound = ['-map', `0:a:${heard}`, '-af', filters, '-ac', '1', '-f', 's16le', '-'];
  return cachedFile(asset, ending, async (unfinished) => {
    const bytes: number[] = [];
    const bucket = new Int16Array(BUCKET);
    const raw = Buffer.from(bucket.buffer);
    let filled = 0;
    const onStdout = (chunk: Buffer) => {
      for (let at = 0; at < chunk.length; ) {
        const copied = chunk.copy(raw, filled, at);
        at += copied;
        filled += copied;
        if (filled < raw.length) return;
        bytes.push(byteOf(bucket));
        filled = 0;
      }
    };
    const { code } = await inFfmpegQueue(() => runFfmpeg([...inputArgs(asset.path), ...sound], { onStdout }));
    if (filled > 1) bytes.push(byteOf(bucket.subarray(0, filled >> 1)));
    // Of a damaged file, the part before the damage is used. A decoder that was killed has no result.
    if (code === -1 || bytes.length === 0) return false;
    await writeFile(unfinished, Uint8Array.from(bytes));
    return true;
  });
}
