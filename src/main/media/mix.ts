/** The mix of a film's sounds, as ffmpeg is told it. */

import type { AudioEntry, ExportJob } from '#shared/media.ts';
import { RATE } from '#shared/sound/wav.ts';
import { type FfmpegFeatures, MONO_IN_FULL, onFileClock, STEREO } from './ffmpeg.ts';
import { inputOf } from './source.ts';

export type Mix = {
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
  /** What is read of it ends here. */
  readTo: number;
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

/** What changes the speed keeps the last of what it gets to itself: this many seconds of the film, at most. */
const KEPT_BACK = 0.25;

function heardParts(job: ExportJob): Part[] {
  const from = Math.max(0, job.audioStart ?? 0);
  return job.audio
    .map((entry, i) => {
      const start = Math.max(entry.start, from);
      const end = Math.min(entry.start + entry.duration, from + job.duration);
      const first = Math.round((start - from) * RATE);
      const offset = entry.offset + (entry.zero ?? 0);
      const to = offset + (end - entry.start) * entry.speed;
      return {
        label: `s${i}`,
        entry,
        from: offset + (start - entry.start) * entry.speed,
        to,
        readTo: entry.speed === 1 ? to : to + KEPT_BACK * entry.speed,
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

/** More take memory, for nothing. */
const ONE_THREAD = ['-threads', '1'];

function readingInput(parts: Part[]): string[] {
  const seek = seekPoint(parts);
  const length = Math.max(...parts.map((part) => part.readTo)) - seek;
  // Sought at 0, a decoder would miss the packet that it begins with.
  const from = seek > 0 ? ['-ss', seek.toFixed(6)] : [];
  return [...ONE_THREAD, ...from, '-t', length.toFixed(6), ...inputOf(parts[0]!.entry.path)];
}

function readingFilters(parts: Part[], input: number): string[] {
  const seek = seekPoint(parts);
  return [
    `[${input}:a:${parts[0]!.entry.heard ?? 0}]${SOURCE_FILTERS},asplit=${parts.length}${labels(parts, 'raw')}`,
    ...parts.map((part) => `[${part.label}raw]${partFilters(part, seek)}[${part.label}]`),
  ];
}

const SOURCE_FILTERS = `${MONO_IN_FULL},${onFileClock(RATE)},${STEREO}`;

/** One part as it is heard; its file is read from the second `seek` on. */
function partFilters({ entry, from, readTo, first, end, gap, skipped }: Part, seek: number): string {
  const { speed, volume, volumeLine, duration, fadeIn, fadeOut } = entry;
  const filters = [
    `atrim=start=${(from - seek).toFixed(6)}:end=${(readTo - seek).toFixed(6)}`,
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
  // Where nothing was left to hear, the silence has no times yet, and what joins the parts would give up.
  filters.push('asetpts=N/SR/TB');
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

/** Sounds alone: the inputs of a mix, and its graph in a file. Input 0 is nothing. */
function soundArgs(mix: Mix, graphFile: string, { graphOption }: FfmpegFeatures): string[] {
  return ['-hide_banner', '-nostats', '-f', 'lavfi', '-i', 'anullsrc=d=0.01', ...mix.inputs, graphOption, graphFile];
}

/** Measures a mix; ffmpeg prints the result at the end of its log. */
export function loudnessArgs(mix: Mix, graphFile: string, ffmpeg: FfmpegFeatures): string[] {
  return [...soundArgs(mix, graphFile, ffmpeg), '-map', '[measured]', '-f', 'null', '-'];
}

export function loudnessGraph(mix: Mix): string {
  return `${mix.graph};[aout]ebur128=framelog=verbose[measured]`;
}

/** Writes a mix to a file that keeps every sample as it is, and takes nearly no room for silence. */
export function mixdownArgs(mix: Mix, graphFile: string, output: string, ffmpeg: FfmpegFeatures): string[] {
  return [...soundArgs(mix, graphFile, ffmpeg), '-map', '[aout]', '-c:a', 'wavpack', '-f', 'wv', output];
}

/** What one run of ffmpeg mixes well: each reading takes memory, and the filters of all together ever more time. */
const READINGS_AT_ONCE = 25;
/** A longer sound stays out of groups, which would become as long; in seconds. */
const SHORT = 60;

/** Groups the short sounds of a job that has too many; each group is to be mixed first, by a job of its own. */
export function groupSounds(job: ExportJob): { groups: ExportJob[]; others: AudioEntry[] } {
  const parts = heardParts(job).filter(({ entry }) => entry.duration < SHORT);
  const count = Math.ceil(lanesOf(parts).flatMap(readingsOf).length / READINGS_AT_ONCE);
  // As many as two groups go at once, too.
  if (count <= 2) return { groups: [], others: job.audio };

  parts.sort((a, b) => a.first - b.first);
  const size = Math.ceil(parts.length / count);
  const groups: ExportJob[] = [];
  for (let i = 0; i < parts.length; i += size) groups.push(jobFor(parts.slice(i, i + size), job));
  return { groups, others: job.audio.filter(({ duration }) => duration >= SHORT) };
}

/** The piece of an export in which these parts are heard. */
function jobFor(parts: Part[], job: ExportJob): ExportJob {
  // Whole samples, so that they keep theirs, and one more on either side: sounds begin and end between two.
  const first = Math.max(0, Math.min(...parts.map((part) => part.first)) - 1);
  const end = Math.min(Math.round(job.duration * RATE), Math.max(...parts.map((part) => part.end)) + 1);
  const audioStart = Math.max(0, job.audioStart ?? 0) + first / RATE;
  return { ...job, audio: parts.map(({ entry }) => entry), audioStart, duration: (end - first) / RATE };
}
