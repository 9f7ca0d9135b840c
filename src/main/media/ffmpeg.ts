/** How ffmpeg is run: in which line its jobs wait, what it can do here, and the filters that several of them begin with. */

import { availableParallelism } from 'node:os';
import type { ExportCodec } from '#shared/media.ts';
import { createJobQueue } from '../jobQueue.ts';
import { FFMPEG, IDLE_LIMIT, type RunOptions, type RunResult, run } from './programs.ts';

/** For jobs that keep a core busy. */
export const inFfmpegQueue = createJobQueue(availableParallelism());
/** Preview copies take minutes and keep all cores busy by themselves; the short jobs don't wait for them. */
export const inProxyQueue = createJobQueue(2);

export function runFfmpeg(args: string[], options?: RunOptions) {
  const inBackground = { background: true, idleLimit: IDLE_LIMIT, onStdout: () => {} };
  return run(FFMPEG, ['-y', '-v', 'error', ...args], { ...inBackground, ...options });
}

/** Whether ffmpeg did its work: some versions end with 0 although the disk was full when they came to the file's index. */
export function hasSucceeded({ code, stderr }: RunResult): boolean {
  return code === 0 && !/^Error (writing trailer|closing file)/m.test(stderr);
}

/** Has ffmpeg write a line for every frame that comes by, so that a job that goes on can be told from one that hangs. */
export const TICK = 'metadata=add:key=tick:value=0,metadata=print:file=-:direct=1';
export const SOUND_TICK = TICK.replaceAll('metadata', 'ametadata');

export type FfmpegFeatures = {
  encoders: ReadonlySet<string>;
  /** The option that reads the filter graph from a file; its name has changed. */
  graphOption: string;
};

let features: Promise<FfmpegFeatures> | null = null;

/** What this ffmpeg can do. It is asked until it has answered. */
export function ffmpegFeatures(): Promise<FfmpegFeatures> {
  features ??= run(FFMPEG, ['-encoders']).then(({ code, stdout, stderr }) => {
    if (code !== 0) features = null;
    return {
      encoders: new Set(Array.from(stdout.toString().matchAll(/^ [VAS][A-Z.]{5} (\S+)/gm), (line) => line[1]!)),
      graphOption: Number(/libavfilter +(\d+)/.exec(stderr)?.[1]) >= 10 ? '-/filter_complex' : '-filter_complex_script',
    };
  });
  return features;
}

/** Ogg Vorbis tells its packets' times up to 14 ms wrong, though they follow one another without a gap. */
const STEADY = "asetpts='if(lt(abs(PTS-STARTPTS-N/SR/TB)*TB,0.015),STARTPTS+N/SR/TB,PTS)'";

/** A sound that runs off its time stamps by 5 ms, as those of web calls do, is brought back within two seconds, unheard. */
const NO_DRIFT = 'aresample=async=200:min_comp=0.005:comp_duration=2';

/**
 * Lays a sound on its file's clock: one that begins later than the picture gets the silence before it. `zero` is the
 * second that it begins with.
 */
export function fileClockFilters(rate: number, zero = 0): string {
  return `${STEADY},${NO_DRIFT},aresample=${rate}:async=1:min_comp=0.00001:first_pts=${Math.round(zero * rate)}`;
}

/** One channel is spread to both speakers at full strength, as the preview does; ffmpeg would lower it by 3 dB. */
export const MONO_IN_FULL = "volume='if(eq(nb_channels,1),sqrt(2),1)'";
export const STEREO = 'aformat=sample_fmts=fltp:channel_layouts=stereo';

/** Some encoders take the tags from their options, others from the frames. */
export const IS_BT709 = 'setparams=range=tv:color_primaries=bt709:color_trc=bt709:colorspace=bt709';

/** The encoders that will do, best first; the last one is named when none is there. */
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

/** False only when ffmpeg has told what it can do, and that isn't among it. */
export function canEncode(codec: ExportCodec, encoders: ReadonlySet<string>): boolean {
  if (codec === 'png' || codec === 'prores4444' || encoders.size === 0) return true;
  return ENCODERS[codec].some(([name]) => encoders.has(name!));
}

export function videoEncoder(codec: 'h264' | 'hevc', encoders: ReadonlySet<string>): string[] {
  const known = ENCODERS[codec];
  return ['-c:v', ...(known.find(([name]) => encoders.has(name!)) ?? known.at(-1)!)];
}
