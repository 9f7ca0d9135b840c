/** Makes the filter graph with which ffmpeg mixes the sounds of an export. export.ts runs it. */

import type { AudioEntry, ExportJob } from '#shared/media.ts';
import { RATE } from '#shared/sound/wav.ts';
import { type FfmpegFeatures, fileClockFilters, MONO_IN_FULL, STEREO } from './ffmpeg.ts';
import { inputArgs } from './source.ts';

export type Mix = {
  /** The sounds' inputs; input 0 is left to the caller. */
  inputs: string[];
  /** Filters that end in "[aout]". */
  graph: string;
};

/** At -1.5 dBFS. */
const LIMITER = 'alimiter=limit=0.8414:level=false:latency=1:attack=5:release=50';

/** Mixes the job's sounds into one as long as the export. `gain` is in dB; null leaves the volume as it is. */
export function mixSounds(job: ExportJob, gain: number | null): Mix {
  const lanes = lanesOf(runsOf(heardParts(job)));
  const readings = lanes.flatMap(readingsOf);
  const inputs = `[bed]${lanes.map((_, l) => `[lane${l}]`).join('')}amix=inputs=${lanes.length + 1}`;
  const loudness = gain === null ? '' : `,volume=${gain.toFixed(2)}dB,${LIMITER}`;
  const filters = [
    ...readings.flatMap((runs, i) => readingFilters(runs, i + 1)),
    ...lanes.map((lane, l) => `${labels(lane.flat())}concat=n=${lane.flat().length}:v=0:a=1[lane${l}]`),
    `anullsrc=r=${RATE}:cl=stereo,atrim=end_sample=${Math.round(job.duration * RATE)}[bed]`,
    `${inputs}:normalize=0:dropout_transition=0:duration=first${loudness}[aout]`,
  ];
  return { inputs: readings.flatMap(readingInput), graph: filters.join(';') };
}

/** The part of a sound that falls into the export. */
type Part = {
  /** Its name in the filter graph. */
  label: string;
  entry: AudioEntry;
  /** Seconds of the file, as ffmpeg counts them. */
  from: number;
  to: number;
  /** The file is read up to here, in seconds. */
  readTo: number;
  /** Its samples in the mix; `end` is the one after the last. */
  first: number;
  end: number;
  /** Samples of silence before it in its lane. */
  gap: number;
  /** Timeline seconds of the sound that lie before the export. */
  skipped: number;
};

/** Parts that follow one another in one file at the same changed speed; otherwise a single part. */
type Run = Part[];

function labels(parts: Part[], ending = ''): string {
  return parts.map((part) => `[${part.label}${ending}]`).join('');
}

/** The filter for speed changes holds back the end of its input: so many seconds of the film at most. */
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

/**
 * Groups the parts into runs. One filter changes the speed of a whole run: if it began again at each cut, there would
 * be clicks.
 */
function runsOf(parts: Part[]): Run[] {
  const runs: Run[] = [];
  for (const part of parts.toSorted((a, b) => a.first - b.first)) {
    const run = runs.findLast((before) => goesOn(before.at(-1)!, part));
    if (run) run.push({ ...part, gap: 0 });
    else runs.push([part]);
  }
  return runs;
}

/** Times closer than this are the same, in seconds of the file: times on the timeline are rounded. */
const SAME_MOMENT = 0.001;

function goesOn(before: Part, part: Part): boolean {
  const { speed } = part.entry;
  const isNext = before.end === part.first && Math.abs(before.to - part.from) < SAME_MOMENT;
  return isNext && speed !== 1 && speed === before.entry.speed && isSameSound(before, part);
}

function isSameSound({ entry: a }: Part, { entry: b }: Part): boolean {
  return a.path === b.path && a.heard === b.heard;
}

/**
 * Puts sounds that don't overlap into one lane. Even with a thousand cuts, only two or three lanes have to be mixed.
 */
function lanesOf(runs: Run[]): Run[][] {
  const lanes: Run[][] = [];
  for (const run of runs) {
    const [part, ...others] = run;
    const lane = lanes.find((before) => lastOf(before).end <= part!.first);
    if (lane) lane.push([{ ...part!, gap: part!.first - lastOf(lane).end }, ...others]);
    else lanes.push([run]);
  }
  return lanes;
}

function lastOf(runs: Run[]): Part {
  return runs.at(-1)!.at(-1)!;
}

/** Decoding starts so many seconds before the first sound that is needed. */
const LEAD = 0.5;

/** Opening a file takes time and memory. For a gap of up to so many seconds, it is quicker to read on. */
const SKIPPED_SECONDS = 10;
const RUNS_PER_READING = 8;

/** Groups the runs that can be read from a file in one go: they have the same order there as in the lane. */
function readingsOf(lane: Run[]): Run[][] {
  const readings: Run[][] = [];
  for (const run of lane) {
    const reading = readings.at(-1);
    const before = reading && lastOf(reading);
    const ahead = before ? run[0]!.from - before.to : 0;
    const isAhead = ahead > -SAME_MOMENT && ahead < SKIPPED_SECONDS;
    const isNext = isAhead && before && isSameSound(before, run[0]!);
    if (isNext && reading.length < RUNS_PER_READING) reading.push(run);
    else readings.push([run]);
  }
  return readings;
}

/** The second of the file from which a group is read. */
function seekPoint(runs: Run[]): number {
  return Math.max(0, runs[0]![0]!.from - LEAD);
}

/** More threads only take memory. */
const ONE_THREAD = ['-threads', '1'];

function readingInput(runs: Run[]): string[] {
  const seek = seekPoint(runs);
  const length = Math.max(...runs.flat().map((part) => part.readTo)) - seek;
  // With "-ss 0", the decoder would miss the first packet.
  const from = seek > 0 ? ['-ss', seek.toFixed(6)] : [];
  return [...ONE_THREAD, ...from, '-t', length.toFixed(6), ...inputArgs(runs[0]![0]!.entry.path)];
}

function readingFilters(runs: Run[], input: number): string[] {
  const seek = seekPoint(runs);
  const firsts = runs.map((run) => run[0]!);
  return [
    `[${input}:a:${firsts[0]!.entry.heard ?? 0}]${SOURCE_FILTERS},asplit=${runs.length}${labels(firsts, 'raw')}`,
    ...runs.flatMap((run) => runFilters(run, seek)),
  ];
}

const SOURCE_FILTERS = `${MONO_IN_FULL},${fileClockFilters(RATE)},${STEREO}`;

/** The filters for a run's parts. Its file is read from second `seek` on. */
function runFilters(run: Run, seek: number): string[] {
  const { label, from, first, entry } = run[0]!;
  const span = `atrim=start=${(from - seek).toFixed(6)}:end=${(run.at(-1)!.readTo - seek).toFixed(6)}`;
  const whole = [`[${label}raw]${span}`, ...tempoFilters(entry.speed)].join();
  if (run.length === 1) return [`${whole},${partFilters(run[0]!)}[${label}]`];
  const cut = (part: Part) => `atrim=start_sample=${part.first - first}:end_sample=${part.end - first}`;
  return [
    `${whole},asplit=${run.length}${labels(run, 'cut')}`,
    ...run.map((part) => `[${part.label}cut]${cut(part)},${partFilters(part)}[${part.label}]`),
  ];
}

/** The filters for a part's volume, fades and length. */
function partFilters({ entry, first, end, gap, skipped }: Part): string {
  const { volume, volumeLine, duration, fadeIn, fadeOut } = entry;
  // Volume and fades count from the sound's own start.
  const filters = [`asetpts=PTS-STARTPTS+${skipped.toFixed(6)}/TB`];
  // The volume changes once in each block of samples. Small blocks make the steps inaudible.
  if (volumeLine?.length) filters.push('asetnsamples=n=128:p=0', `volume='${volumeExpression(volumeLine)}':eval=frame`);
  else filters.push(`volume=${volume.toFixed(4)}`);
  if (fadeIn > 0) filters.push(`afade=t=in:st=0:d=${fadeIn.toFixed(4)}`);
  if (fadeOut > 0) filters.push(`afade=t=out:st=${Math.max(0, duration - fadeOut).toFixed(4)}:d=${fadeOut.toFixed(4)}`);
  filters.push('asetpts=PTS-STARTPTS', `apad=whole_len=${end - first}`, `atrim=end_sample=${end - first}`);
  // If the part was only silence it has no times yet, and "concat" would fail.
  filters.push('asetpts=N/SR/TB');
  if (gap > 0) filters.push(`adelay=${gap}S:all=1`);
  return filters.join(',');
}

/** Changes the speed and keeps the pitch. One filter can do 0.5 to 100 times. */
function tempoFilters(speed: number): string[] {
  const filters: string[] = [];
  let left = speed;
  for (; left < 0.5; left /= 0.5) filters.push('atempo=0.5');
  for (; left > 100; left /= 100) filters.push('atempo=100');
  if (Math.abs(left - 1) > 0.0001) filters.push(`atempo=${left.toFixed(6)}`);
  return filters;
}

/**
 * An expression for the gain at time `t`: straight lines between the points, and constant before and after them. It is
 * a binary search, so that even thousands of points are only nested a dozen deep.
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

/** The arguments for a mix without a picture. Its graph is in a file, and input 0 is an empty sound. */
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

/** Writes a mix to a lossless file, in which silence takes almost no room. */
export function mixdownArgs(mix: Mix, graphFile: string, output: string, ffmpeg: FfmpegFeatures): string[] {
  return [...soundArgs(mix, graphFile, ffmpeg), '-map', '[aout]', '-c:a', 'wavpack', '-f', 'wv', output];
}

/** How many readings one ffmpeg mixes well. More take too much memory and time. */
const READINGS_AT_ONCE = 25;
/** Only sounds shorter than this are grouped, in seconds: a group is as long as its longest sound. */
const SHORT = 60;

/** Splits the short sounds of a job with too many into groups. Each group is a job that has to be mixed first. */
export function groupSounds(job: ExportJob): { groups: ExportJob[]; others: AudioEntry[] } {
  const runs = runsOf(heardParts(job));
  const isShort = (run: Run) => (run.at(-1)!.end - run[0]!.first) / RATE < SHORT;
  const short = runs.filter(isShort);
  const count = Math.ceil(lanesOf(short).flatMap(readingsOf).length / READINGS_AT_ONCE);
  // One run can still mix as many sounds as two groups have.
  if (count <= 2) return { groups: [], others: job.audio };

  const size = Math.ceil(short.length / count);
  const groups: ExportJob[] = [];
  for (let i = 0; i < short.length; i += size) groups.push(jobFor(short.slice(i, i + size).flat(), job));
  const others = runs.filter((run) => !isShort(run)).flatMap((run) => run.map(({ entry }) => entry));
  return { groups, others };
}

/** A job that mixes only these parts: the part of the export in which they are heard. */
function jobFor(parts: Part[], job: ExportJob): ExportJob {
  // It begins and ends at whole samples, with one more on each side, so that every sound keeps its exact place.
  const first = Math.max(0, Math.min(...parts.map((part) => part.first)) - 1);
  const end = Math.min(Math.round(job.duration * RATE), Math.max(...parts.map((part) => part.end)) + 1);
  const audioStart = Math.max(0, job.audioStart ?? 0) + first / RATE;
  return { ...job, audio: parts.map(({ entry }) => entry), audioStart, duration: (end - first) / RATE };
}
