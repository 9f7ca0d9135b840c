/** Runs ffmpeg: the queues for its jobs, what the installed version can do, and filters that several jobs share. */

import { availableParallelism } from 'node:os';
import type { ExportCodec } from '#shared/media.ts';
import { createJobQueue } from '../jobQueue.ts';
import { FFMPEG, IDLE_LIMIT, type RunOptions, type RunResult, run } from './programs.ts';

/** For jobs that use one core. */
export const inFfmpegQueue = createJobQueue(availableParallelism());
/** For preview copies, which take minutes and use all cores. Short jobs don't wait for them. */
export const inProxyQueue = createJobQueue(2);

/** A job that prints nothing for a minute is ended: one that writes only a file needs `TICK` among its filters. */
export function runFfmpeg(args: string[], options?: RunOptions) {
  const inBackground = { background: true, idleLimit: IDLE_LIMIT, onStdout: () => {} };
  return run(FFMPEG, ['-y', '-v', 'error', ...args], { ...inBackground, ...options });
}

/**
 * Whether ffmpeg did its work. Some versions exit with 0 even if the disk was full when they wrote the file's index.
 */
export function hasSucceeded({ code, stderr }: RunResult): boolean {
  return code === 0 && !/^Error (writing trailer|closing file)/m.test(stderr);
}

/** A filter that prints a line for every frame, so that `idleLimit` only ends a job that hangs. */
export const TICK = 'metadata=add:key=tick:value=0,metadata=print:file=-:direct=1';
export const SOUND_TICK = TICK.replaceAll('metadata', 'ametadata');

export type FfmpegFeatures = {
  encoders: ReadonlySet<string>;
  /** The option that reads the filter graph from a file; its name has changed. */
  graphOption: string;
  /** With these options no frame is dropped or repeated; their name has changed too. */
  everyFrame: string[];
};

let features: Promise<FfmpegFeatures> | null = null;

/** Finds out what the installed ffmpeg can do. The answer is kept. */
export function ffmpegFeatures(): Promise<FfmpegFeatures> {
  features ??= run(FFMPEG, ['-encoders']).then(({ code, stdout, stderr }) => {
    if (code !== 0) features = null;
    // Since version 7.
    const isNewer = Number(/libavfilter +(\d+)/.exec(stderr)?.[1]) >= 10;
    return {
      encoders: new Set(Array.from(stdout.toString().matchAll(/^ [VAS][A-Z.]{5} (\S+)/gm), (line) => line[1]!)),
      graphOption: isNewer ? '-/filter_complex' : '-filter_complex_script',
      everyFrame: [isNewer ? '-fps_mode' : '-vsync', 'passthrough'],
    };
  });
  return features;
}

/** The packet times of Ogg Vorbis are up to 14 ms wrong, though there is no gap between packets. */
const STEADY = "asetpts='if(lt(abs(PTS-STARTPTS-N/SR/TB)*TB,0.015),STARTPTS+N/SR/TB,PTS)'";

/** If a sound drifts from its time stamps by 5 ms, as in recorded web calls, its speed is corrected inaudibly. */
const NO_DRIFT = 'aresample=async=200:min_comp=0.005:comp_duration=2';

/**
 * Filters that put a sound on its file's clock: if it begins later than the picture, silence comes before it. `zero` is
 * the time stamp of the file's second 0.
 */
export function fileClockFilters(rate: number, zero = 0): string {
  return `${STEADY},${NO_DRIFT},aresample=${rate}:async=1:min_comp=0.00001:first_pts=${Math.round(zero * rate)}`;
}

/** Plays one channel on both speakers at full volume, as the preview does. ffmpeg would lower it by 3 dB. */
export const MONO_IN_FULL = "volume='if(eq(nb_channels,1),sqrt(2),1)'";
export const STEREO = 'aformat=sample_fmts=fltp:channel_layouts=stereo';

/** Marks frames as BT.709. Some encoders read this from the frames, others from their options. */
export const IS_BT709 = 'setparams=range=tv:color_primaries=bt709:color_trc=bt709:colorspace=bt709';

/** The possible encoders, best first. The last one is used when none is found, and names the problem. */
const ENCODERS = {
  h264: [
    ['h264_videotoolbox', '-profile:v', 'high'],
    ['libx264', '-profile:v', 'high', '-preset', 'veryfast'],
  ],
  hevc: [
    ['hevc_videotoolbox', '-tag:v', 'hvc1'],
    ['libx265', '-tag:v', 'hvc1', '-preset', 'superfast', '-x265-params', 'log-level=error'],
  ],
};

/** False only when ffmpeg's list of encoders is known and has none for this codec. */
export function canEncode(codec: ExportCodec, encoders: ReadonlySet<string>): boolean {
  if (codec === 'png' || codec === 'prores4444' || encoders.size === 0) return true;
  return ENCODERS[codec].some(([name]) => encoders.has(name!));
}

export function videoEncoder(codec: 'h264' | 'hevc', encoders: ReadonlySet<string>): string[] {
  const known = ENCODERS[codec];
  return ['-c:v', ...(known.find(([name]) => encoders.has(name!)) ?? known.at(-1)!)];
}
