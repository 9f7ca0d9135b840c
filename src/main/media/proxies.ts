/**
 * Copies that the window shows and plays in place of files that it can't. They keep the file's clock, as ffmpeg counts
 * it, what can be seen through its pictures, and what their colours mean.
 */

import type { CopyWay } from '#shared/media.ts';
import { type Asset, evenDim } from '#shared/project.ts';
import { RATE } from '#shared/sound/wav.ts';
import { withinRoom } from '../disk.ts';
import { cachedCopy } from './cache.ts';
import {
  ffmpegFeatures,
  fileClockFilters,
  hasSucceeded,
  IS_BT709,
  inProxyQueue,
  runFfmpeg,
  SOUND_TICK,
  TICK,
  videoEncoder,
} from './ffmpeg.ts';
import { isInterlaced } from './fileClock.ts';
import { hdrFilters } from './hdr.ts';
import { copyPhoto } from './photos.ts';
import { FFPROBE, IDLE_LIMIT, run } from './programs.ts';
import { inputArgs } from './source.ts';

/** Only this one tells how its pictures have to be turned. */
const MOVIE = { extension: '.mp4', format: 'mp4', sound: ['-c:a', 'aac', '-b:a', '192k'] };
/** Only this one tells what is seen through them. Players get the beginning of AAC wrong here. */
const MATROSKA = { extension: '.mkv', format: 'matroska', sound: ['-c:a', 'flac', '-sample_fmt', 's16'] };

/** Pictures that the players know by themselves. */
const PLAYED: Partial<Record<string, typeof MOVIE>> = { h264: MOVIE, av1: MOVIE, vp8: MATROSKA, vp9: MATROSKA };

/** The path of a copy; null when none could be made in this way. Fails with `DISK_FULL` where there is no room for it. */
export async function makeProxy(asset: Asset, way: CopyWay): Promise<string | null> {
  if (asset.kind === 'image') return way === 'encoded' ? copyPhoto(asset) : null;
  const container = way === 'encoded' ? MATROSKA : PLAYED[asset.codec];
  if (!container) return null;
  return cachedCopy(asset, `-${way}${container.extension}`, async (unfinished) => {
    const picture = asset.hasVideo ? await pictureArgs(asset, way) : [];
    if (!picture) return false;
    const sound = ['-map', `0:a:${asset.heard ?? 0}?`, '-af', `${fileClockFilters(RATE)},${SOUND_TICK}`];
    const args = [
      ...[...inputArgs(asset.path), ...picture, ...sound, ...container.sound],
      // Else everything would begin later, for the sake of the silence that the sound's encoder begins with.
      ...['-avoid_negative_ts', 'disabled', '-f', container.format, unfinished],
    ];
    // Only one with the same pictures is as large as the file.
    const bytes = way === 'kept' ? asset.size : 0;
    return hasSucceeded(await inProxyQueue(() => withinRoom(bytes, (signal) => runFfmpeg(args, { signal }))));
  });
}

type Picture = { pix_fmt?: string; color_space?: string; color_transfer?: string; field_order?: string };

async function askPicture(path: string): Promise<Picture> {
  const questions = [
    '-show_entries',
    'stream=pix_fmt,color_space,color_transfer,field_order',
    '-select_streams',
    'V:0',
  ];
  const args = ['-v', 'error', ...questions, '-of', 'default=noprint_wrappers=1', ...inputArgs(path)];
  const { stdout } = await run(FFPROBE, args, { idleLimit: IDLE_LIMIT });
  const answers = stdout.toString().split(/\r?\n/);
  return Object.fromEntries(answers.map((answer) => answer.split('=')));
}

/** Null when the pictures can't be kept as they are. */
async function pictureArgs(asset: Asset, way: CopyWay): Promise<string[] | null> {
  const picture = await askPicture(asset.path);
  if (way === 'kept') return isInterlaced(picture) ? null : ['-map', '0:V:0', '-c:v', 'copy', '-progress', 'pipe:1'];

  const { encoders } = await ffmpegFeatures();
  const isSeeThrough = /^(yuva|gbrap|ya\d|argb|abgr|rgba|bgra)/.test(picture.pix_fmt ?? '');
  const filters = [
    'yadif=deint=interlaced',
    await toScreen(asset, picture),
    isSeeThrough ? 'format=yuva420p' : 'format=yuv420p',
    IS_BT709,
    TICK,
  ];
  const encoder = isSeeThrough ? SEE_THROUGH : [...videoEncoder('h264', encoders), '-b:v', '12M'];
  // In this measure every picture keeps its own time.
  return ['-map', '0:V:0', '-vf', filters.join(), ...encoder, '-g', '15', '-enc_time_base', '1:90000'];
}

const FAST_VP9 = '-deadline realtime -cpu-used 6 -row-mt 1 -b:v 0 -crf 15'.split(' ');
const SEE_THROUGH = ['-c:v', 'libvpx-vp9', '-auto-alt-ref', '0', ...FAST_VP9];

/** No copy is wider, in pixels. */
const WIDEST = 1920;

/** From this height on, colours without a name are those of BT.709. */
const HD = 720;

/** Square pixels with the colours of BT.709. */
async function toScreen({ width, height }: Asset, { color_space, color_transfer }: Picture): Promise<string> {
  const w = Math.min(WIDEST, evenDim(width));
  const h = evenDim((height * w) / width);
  const unnamed = Math.min(width, height) < HD ? 'bt601' : 'bt709';
  const matrix = !color_space || color_space === 'unknown' ? unnamed : 'auto';
  const dimmed = await hdrFilters(color_transfer);
  return `scale=${w}:${h}:flags=bicubic:in_color_matrix=${matrix}${dimmed}:out_color_matrix=bt709:out_range=tv,setsar=1`;
}
