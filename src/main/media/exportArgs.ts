/** What ffmpeg is told for an export: the mix of its sounds, the picture's way into the file, and the encoder. */

import { join } from 'node:path';
import type { AudioEntry, ExportJob } from '#shared/media.ts';
import type { FfmpegFeatures } from './programs.ts';
import { inputOf } from './source.ts';

export const RATE = 48000;

/** A sound that runs off its time stamps by 5 ms, as those of web calls do, is brought back within two seconds, unheard. */
const NO_DRIFT = 'aresample=async=200:min_comp=0.005:comp_duration=2';

/**
 * Lays a sound on its file's clock: one that begins later than the picture gets the silence before it. `zero` is the
 * second that it begins with.
 */
export function onFileClock(rate: number, zero = 0): string {
  return `${NO_DRIFT},aresample=${rate}:async=1:min_comp=0.00001:first_pts=${Math.round(zero * rate)}`;
}

type Mix = {
  /** The sounds' inputs; input 0 is left to the caller. */
  inputs: string[];
  /** Filters that end in "[aout]". */
  graph: string;
};

/** At -1.5 dBFS. */
const LIMITER = 'alimiter=limit=0.8414:level=false:latency=1:attack=5:release=50';

/** The job's sounds as one, as long as the export, which begins at `audioStart`; `gain` in dB. */
export function mixSounds(job: ExportJob, gain: number | null): Mix {
  const lanes = lanesOf(heardParts(job));
  const readings = lanes.flatMap(readingsOf);
  const inputs = `[bed]${lanes.map((_, l) => `[lane${l}]`).join('')}amix=inputs=${lanes.length + 1}`;
  const loudness = gain === null ? '' : `,volume=${gain.toFixed(2)}dB,${LIMITER}`;
  const filters = [
    ...readings.flatMap((parts, i) => readingFilters(parts, i + 1)),
    ...lanes.map((lane, l) => `${labels(lane)}concat=n=${lane.length}:v=0:a=1[lane${l}]`),
    `anullsrc=r=${RATE}:cl=stereo,atrim=end_sample=${Math.round(job.duration * RATE)}[bed]`,
    `${inputs}:normalize=0:dropout_transition=0:duration=first${loudness}[aout]`,
  ];
  return { inputs: readings.flatMap(readingInput), graph: filters.join(';') };
}

/** The part of a sound that falls into the export. */
type Part = {
  /** What the filters call it. */
  label: string;
  entry: AudioEntry;
  /** Seconds of the file, as ffmpeg counts them. */
  from: number;
  to: number;
  /** Its samples in the mix; `end` is the one after the last. */
  first: number;
  end: number;
  /** Samples of silence before it in its lane. */
  gap: number;
  /** Timeline seconds of the sound that lie before the export. */
  skipped: number;
};

function labels(parts: Part[], ending = ''): string {
  return parts.map((part) => `[${part.label}${ending}]`).join('');
}

function heardParts(job: ExportJob): Part[] {
  const from = Math.max(0, job.audioStart ?? 0);
  return job.audio
    .map((entry, i) => {
      const start = Math.max(entry.start, from);
      const end = Math.min(entry.start + entry.duration, from + job.duration);
      const first = Math.round((start - from) * RATE);
      const offset = entry.offset + (entry.zero ?? 0);
      return {
        label: `s${i}`,
        entry,
        from: offset + (start - entry.start) * entry.speed,
        to: offset + (end - entry.start) * entry.speed,
        first,
        end: Math.round((end - from) * RATE),
        gap: first,
        skipped: start - entry.start,
      };
    })
    .filter((part) => part.end > part.first);
}

/** Sounds that follow one another share a lane, so that a mix of a thousand cuts adds up two or three sounds. */
function lanesOf(parts: Part[]): Part[][] {
  const lanes: Part[][] = [];
  for (const part of parts.toSorted((a, b) => a.first - b.first)) {
    const lane = lanes.find((others) => others.at(-1)!.end <= part.first);
    if (lane) lane.push({ ...part, gap: part.first - lane.at(-1)!.end });
    else lanes.push([part]);
  }
  return lanes;
}

/** Decoders need some sound before the first that is heard: this many seconds of it. */
const LEAD = 0.5;

/** To open a file takes as long as to decode some seconds of it, and memory for its whole index. */
const SKIPPED_SECONDS = 10;
const PARTS_PER_READING = 8;

/** Groups what is read from one file in one go: cuts that follow one another there as they do in the lane. */
function readingsOf(lane: Part[]): Part[][] {
  const readings: Part[][] = [];
  for (const part of lane) {
    const reading = readings.at(-1);
    const before = reading?.at(-1);
    const ahead = before ? part.from - before.to : 0;
    const isSame = before?.entry.path === part.entry.path && before.entry.heard === part.entry.heard;
    const goesOn = isSame && ahead > -0.001 && ahead < SKIPPED_SECONDS;
    if (reading && goesOn && reading.length < PARTS_PER_READING) reading.push(part);
    else readings.push([part]);
  }
  return readings;
}

/** The second of the file from which a group is read. */
function seekPoint(parts: Part[]): number {
  return Math.max(0, parts[0]!.from - LEAD);
}

function readingInput(parts: Part[]): string[] {
  const seek = seekPoint(parts);
  const length = Math.max(...parts.map((part) => part.to)) - seek;
  // Sought at 0, a decoder would miss the packet that it begins with.
  const from = seek > 0 ? ['-ss', seek.toFixed(6)] : [];
  return [...from, '-t', length.toFixed(6), ...inputOf(parts[0]!.entry.path)];
}

function readingFilters(parts: Part[], input: number): string[] {
  const seek = seekPoint(parts);
  return [
    `[${input}:a:${parts[0]!.entry.heard ?? 0}]${SOURCE_FILTERS},asplit=${parts.length}${labels(parts, 'raw')}`,
    ...parts.map((part) => `[${part.label}raw]${partFilters(part, seek)}[${part.label}]`),
  ];
}

/** One channel is spread to both speakers at full strength, as the preview does; ffmpeg would lower it by 3 dB. */
export const MONO_IN_FULL = "volume='if(eq(nb_channels,1),sqrt(2),1)'";
export const STEREO = 'aformat=sample_fmts=fltp:channel_layouts=stereo';
const SOURCE_FILTERS = `${MONO_IN_FULL},${onFileClock(RATE)},${STEREO}`;

/** One part as it is heard; its file is read from the second `seek` on. */
function partFilters({ entry, from, to, first, end, gap, skipped }: Part, seek: number): string {
  const { speed, volume, volumeLine, duration, fadeIn, fadeOut } = entry;
  const filters = [
    `atrim=start=${(from - seek).toFixed(6)}:end=${(to - seek).toFixed(6)}`,
    ...tempoFilters(speed),
    // Volume and fades count from the sound's own start.
    `asetpts=PTS-STARTPTS+${skipped.toFixed(6)}/TB`,
  ];
  // A line is followed block by block; small ones, so that its steps can't be heard.
  if (volumeLine?.length) filters.push('asetnsamples=n=128:p=0', `volume='${volumeExpression(volumeLine)}':eval=frame`);
  else filters.push(`volume=${volume.toFixed(4)}`);
  if (fadeIn > 0) filters.push(`afade=t=in:st=0:d=${fadeIn.toFixed(4)}`);
  if (fadeOut > 0) filters.push(`afade=t=out:st=${Math.max(0, duration - fadeOut).toFixed(4)}:d=${fadeOut.toFixed(4)}`);
  filters.push('asetpts=PTS-STARTPTS', `apad=whole_len=${end - first}`, `atrim=end_sample=${end - first}`);
  if (gap > 0) filters.push(`adelay=${gap}S:all=1`);
  return filters.join(',');
}

/** Keeps the pitch; one filter changes the speed between 0.5 and 100 times. */
function tempoFilters(speed: number): string[] {
  const filters: string[] = [];
  let left = speed;
  for (; left < 0.5; left /= 0.5) filters.push('atempo=0.5');
  for (; left > 100; left /= 100) filters.push('atempo=100');
  if (Math.abs(left - 1) > 0.0001) filters.push(`atempo=${left.toFixed(6)}`);
  return filters;
}

/**
 * A gain over the time `t` that follows straight lines between the points and holds the first and last value. The
 * points are found by halving, so that thousands of them nest only a dozen deep.
 */
function volumeExpression(points: [number, number][]): string {
  const n = (value: number) => value.toFixed(5);
  const between = (i: number, j: number): string => {
    if (j - i > 1) {
      const middle = (i + j) >> 1;
      return `if(lt(t,${n(points[middle]![0])}),${between(i, middle)},${between(middle, j)})`;
    }
    const [[t0, v0], [t1, v1]] = [points[i]!, points[j]!];
    return t1 - t0 < 0.00001 ? n(v1) : `${n(v0)}+(${n(v1 - v0)})*(t-${n(t0)})/${n(t1 - t0)}`;
  };
  const [first, last] = [points[0]!, points.at(-1)!];
  if (points.length === 1) return n(first[1]);
  const line = between(0, points.length - 1);
  return `if(lt(t,${n(first[0])}),${n(first[1])},if(gte(t,${n(last[0])}),${n(last[1])},${line}))`;
}

/** Measures a mix; ffmpeg prints the result at the end of its log. */
export function loudnessArgs(mix: Mix, graphFile: string, ffmpeg: FfmpegFeatures): string[] {
  const noPicture = ['-f', 'lavfi', '-i', 'anullsrc=d=0.01'];
  const measured = ['-map', '[measured]', '-f', 'null', '-'];
  return ['-hide_banner', '-nostats', ...noPicture, ...mix.inputs, ffmpeg.graphOption, graphFile, ...measured];
}

export function loudnessGraph(mix: Mix): string {
  return `${mix.graph};[aout]ebur128=framelog=verbose[measured]`;
}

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
export function canEncode(codec: ExportJob['codec'], encoders: ReadonlySet<string>): boolean {
  if (codec === 'png' || codec === 'prores4444' || encoders.size === 0) return true;
  return ENCODERS[codec].some(([name]) => encoders.has(name!));
}

export function videoEncoder(codec: 'h264' | 'hevc', encoders: ReadonlySet<string>): string[] {
  const known = ENCODERS[codec];
  return ['-c:v', ...(known.find(([name]) => encoders.has(name!)) ?? known.at(-1)!)];
}

/** The finest quantiser is what the encoder's own search ends with, at three times the cost. */
const PRORES = '-c:v prores_ks -profile:v 4444 -alpha_bits 16 -vendor apl0 -qscale:v 1'.split(' ');

const BT709 = '-color_primaries bt709 -color_trc bt709 -colorspace bt709 -color_range tv'.split(' ');
/** Some encoders take the tags from their options, others from the frames. */
export const IS_BT709 = 'setparams=range=tv:color_primaries=bt709:color_trc=bt709:colorspace=bt709';
const TO_BT709 = `scale=in_range=pc:out_range=tv:out_color_matrix=bt709:flags=bicubic,${IS_BT709}`;
const PCM = ['-c:a', 'pcm_s16le', '-ar', String(RATE)];

/** Frames arrive with their bottom row first. */
const PICTURE: Record<ExportJob['codec'], string> = {
  h264: `[0:v]vflip,${TO_BT709},format=yuv420p[vout]`,
  hevc: `[0:v]vflip,${TO_BT709},format=yuv420p[vout]`,
  prores4444: `[0:v]vflip,${TO_BT709},format=yuva444p10le[vout]`,
  png: '[0:v]vflip[vout]',
};

/** A folder of pictures has a sound file only when something is heard. */
function hasSound(job: ExportJob): boolean {
  return job.codec !== 'png' || job.audio.length > 0;
}

export function exportGraph(job: ExportJob, mix: Mix): string {
  return hasSound(job) ? `${mix.graph};${PICTURE[job.codec]}` : PICTURE[job.codec];
}

/** Encodes the frames that come through the input with the mix; `output` is a file, or the folder for pictures. */
export function exportArgs(
  job: ExportJob,
  mix: Mix,
  graphFile: string,
  output: string,
  ffmpeg: FfmpegFeatures,
): string[] {
  const frames = ['-f', 'rawvideo', '-pix_fmt', 'rgba', '-s', `${job.width}x${job.height}`, '-r', String(job.fps)];
  return [
    ...['-y', '-hide_banner', '-loglevel', 'error', ...frames, '-i', 'pipe:0'],
    ...(hasSound(job) ? mix.inputs : []),
    ...[ffmpeg.graphOption, graphFile, '-map', '[vout]'],
    ...outputArgs(job, output, ffmpeg.encoders),
  ];
}

function outputArgs(job: ExportJob, output: string, encoders: ReadonlySet<string>): string[] {
  const { codec, bitrate } = job;
  const length = ['-t', job.duration.toFixed(6)];
  if (codec === 'png') {
    const pictures = join(output.replaceAll('%', '%%'), 'frame_%05d.png');
    const sound = ['-map', '[aout]', ...PCM, ...length, join(output, 'sound.wav')];
    return [
      ...['-c:v', 'png', '-pix_fmt', 'rgba', '-pred', 'sub', '-compression_level', '1', ...length],
      ...['-start_number', '1', pictures, ...(hasSound(job) ? sound : [])],
    ];
  }
  if (codec === 'prores4444') {
    return ['-map', '[aout]', ...PRORES, ...BT709, ...PCM, ...length, '-f', 'mov', output];
  }
  const rates = ['-b:v', `${bitrate}k`, '-maxrate', `${Math.round(bitrate * 1.5)}k`, '-bufsize', `${bitrate * 2}k`];
  const sound = ['-c:a', 'aac', '-b:a', '256k', '-ar', String(RATE)];
  return [
    ...['-map', '[aout]', ...videoEncoder(codec, encoders), ...rates, ...BT709, ...sound, ...length],
    ...['-movflags', '+faststart', '-f', 'mp4', output],
  ];
}
