/**
 * What the window needs of a media file and can't make cheaply itself: thumbnail, film strip, waveform, loudness and a
 * copy that it can play. Each is made once for one state of a file and kept in the cache.
 */

import { createHash } from 'node:crypto';
import { stat, writeFile } from 'node:fs/promises';
import { availableParallelism } from 'node:os';
import type { LevelsResult, PeaksResult, ThumbStrip, ThumbsResult } from '#shared/media.ts';
import type { Asset } from '#shared/project.ts';
import { dataPath } from '../folders.ts';
import { fileExists, finish, makeBeside } from '../wholeFile.ts';
import { FILE_CLOCK, videoEncoder } from './exportArgs.ts';
import { inputOf } from './probe.ts';
import { FFMPEG, ffmpegFeatures, type RunOptions, run, succeeded } from './programs.ts';

const making = new Map<string, Promise<string | null>>();

/** Names one state of a file: what was made of it before it changed is not found again. */
export async function cacheKey(path: string, size: number): Promise<string> {
  const modified = await stat(path).then(
    (file) => file.mtimeMs,
    () => 0,
  );
  return createHash('sha1').update(`${path}|${size}|${modified}`).digest('hex').slice(0, 20);
}

/**
 * The path of what the cache holds of a media file under this ending. If it isn't there, `make` writes it to the path
 * it is given and says whether that worked; null when it didn't. Equal requests share one job.
 */
export async function cached(
  asset: Asset,
  ending: string,
  make: (unfinished: string) => Promise<boolean>,
): Promise<string | null> {
  const path = dataPath('cache', (await cacheKey(asset.path, asset.size)) + ending);
  const job = making.get(path) ?? makeOnce(path, make).finally(() => making.delete(path));
  making.set(path, job);
  return job;
}

async function makeOnce(path: string, make: (unfinished: string) => Promise<boolean>): Promise<string | null> {
  if (await fileExists(path)) return path;
  try {
    return await makeBeside(path, async (unfinished) => {
      if (!(await make(unfinished))) return null;
      await finish(unfinished, path);
      return path;
    });
  } catch {
    return null;
  }
}

type Line = <T>(job: () => Promise<T>) => Promise<T>;

/** Lets so many jobs run at once; the others wait their turn. */
function lineFor(places: number): Line {
  const waiting: (() => void)[] = [];
  let free = places;
  return async (job) => {
    if (free > 0) free--;
    else await new Promise<void>((resolve) => waiting.push(resolve));
    try {
      return await job();
    } finally {
      const next = waiting.shift();
      if (next) next();
      else free++;
    }
  };
}

const inLine = lineFor(availableParallelism());
/** Preview copies take minutes and keep all cores busy by themselves; the short jobs don't wait for them. */
const inCopyLine = lineFor(2);

/** Keeps a file of many pixels from taking a core, and the memory for it, in every job at once. */
const DECODER_THREADS = ['-threads', '4'];

/** One picture, whatever the file is called. */
const JPEG = ['-c:v', 'mjpeg', '-f', 'image2', '-update', '1'];

function ffmpeg(args: string[], options?: RunOptions) {
  return run(FFMPEG, ['-y', '-v', 'error', ...args], { ...options, background: true });
}

export async function makeThumbs(asset: Asset): Promise<ThumbsResult> {
  if (asset.kind === 'audio') return {};
  const [thumb, strip] = await Promise.all([makeThumb(asset), makeStrip(asset)]);
  return { ...(thumb && { thumb }), ...(strip && { strip }) };
}

function makeThumb(asset: Asset): Promise<string | null> {
  const picture = ['-frames:v', '1', '-vf', 'scale=320:-2', '-q:v', '4', ...JPEG];
  // The first frame is often black, but there may be no other.
  const times = asset.kind === 'video' ? [Math.min(1, asset.duration / 10), 0] : [0];
  return cached(asset, '-thumb.jpg', async (unfinished) => {
    for (const time of times) {
      const args = [...DECODER_THREADS, '-ss', time.toFixed(3), ...inputOf(asset.path), ...picture, unfinished];
      if (succeeded(await inLine(() => ffmpeg(args))) && (await fileExists(unfinished))) return true;
    }
    return false;
  });
}

const TILE_HEIGHT = 54;
const TILES = 160;

/** From this many seconds between two tiles on, key frames are close enough, and the rest of the file isn't read. */
const KEY_FRAMES_DO = 2;
const KEY_FRAMES = ['-discard', 'nokey', '-skip_frame', 'nokey'];
/** At a tile's size, nobody misses what this leaves out. */
const ROUGHLY = ['-skip_frame', 'noref', '-skip_loop_filter', 'all'];

async function makeStrip(asset: Asset): Promise<ThumbStrip | null> {
  const { kind, duration, width, height } = asset;
  if (kind !== 'video' || !(duration > 0 && width > 0 && height > 0)) return null;

  const tileW = Math.max(2, 2 * Math.round((TILE_HEIGHT * width) / height / 2));
  const interval = Math.max(0.5, duration / TILES);
  const count = Math.max(1, Math.ceil(duration / interval));
  // The picture can end before the file does; its last frame then fills the tiles that are left.
  const lasting = 'tpad=stop=-1:stop_mode=clone';
  const tiles = `${lasting},fps=1/${interval.toFixed(6)},scale=${tileW}:${TILE_HEIGHT},tile=${count}x1`;
  const decoding = [...DECODER_THREADS, ...(interval >= KEY_FRAMES_DO ? KEY_FRAMES : ROUGHLY)];
  const picture = ['-an', '-vf', tiles, '-frames:v', '1', '-q:v', '5', ...JPEG];
  const path = await cached(asset, '-strip.jpg', async (unfinished) =>
    succeeded(await inLine(() => ffmpeg([...decoding, '-i', asset.path, ...picture, unfinished]))),
  );
  return path ? { path, count, tileW, tileH: TILE_HEIGHT, interval } : null;
}

const BUCKET = 160;
const PEAK_RATE = 8000;
const LEVEL_RATE = 16000;

/** The loudest sample of every 20 ms, 0 to 255. */
export async function makePeaks(asset: Asset): Promise<PeaksResult | null> {
  const path = await measure(asset, '-peaks.bin', PEAK_RATE, (samples) => {
    let peak = 0;
    for (const sample of samples) peak = Math.max(peak, Math.abs(sample));
    return Math.min(255, Math.round((peak * 255) / 32768));
  });
  return path ? { path, perSecond: PEAK_RATE / BUCKET } : null;
}

/** The loudness of every 10 ms in dB, -100 to 0. */
export async function makeLevels(asset: Asset): Promise<LevelsResult | null> {
  const path = await measure(asset, '-levels.bin', LEVEL_RATE, (samples) => {
    let sum = 0;
    for (const sample of samples) sum += sample * sample;
    const loudness = Math.sqrt(sum / samples.length) / 32768;
    return Math.round(20 * Math.log10(Math.max(0.00001, loudness)));
  });
  return path ? { path, perSecond: LEVEL_RATE / BUCKET } : null;
}

/** Writes one byte for every bucket of the file's sound, mixed down to one channel. */
async function measure(
  asset: Asset,
  ending: string,
  rate: number,
  byteOf: (samples: Int16Array) => number,
): Promise<string | null> {
  if (!asset.hasAudio) return null;
  const sound = ['-map', '0:a:0', '-af', `aresample=${rate}:${FILE_CLOCK}`, '-ac', '1', '-f', 's16le', '-'];
  return cached(asset, ending, async (unfinished) => {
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
    const { code } = await inLine(() => ffmpeg(['-i', asset.path, ...sound], { onStdout }));
    if (filled > 1) bytes.push(byteOf(bucket.subarray(0, filled >> 1)));
    // A damaged file gives what came before the damage; a decoder that was killed gives nothing.
    if (code === -1 || bytes.length === 0) return false;
    await writeFile(unfinished, Uint8Array.from(bytes));
    return true;
  });
}

/** A copy that the window can play and that jumps quickly, for files that it can't. */
export function makeProxy(asset: Asset): Promise<string | null> {
  const size = "scale='min(1920,trunc(iw/2)*2)':-2,format=yuv420p";
  return cached(asset, '-proxy.mp4', async (unfinished) => {
    const { encoders } = await ffmpegFeatures();
    const encoder = [...videoEncoder('h264', encoders), '-b:v', '12M', '-g', '15'];
    const picture = asset.hasVideo ? ['-map', '0:V:0', '-vf', size, ...encoder] : [];
    const sound = ['-map', '0:a:0?', '-c:a', 'aac', '-b:a', '192k'];
    const args = ['-i', asset.path, ...picture, ...sound, '-movflags', '+faststart', '-f', 'mp4', unfinished];
    return succeeded(await inCopyLine(() => ffmpeg(args)));
  });
}
