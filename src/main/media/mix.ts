/** The mix of a film's sounds, as ffmpeg is told it. */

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

/** The job's sounds as one, as long as the export, which begins at `audioStart`; `gain` in dB. */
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

/** Parts that go on from one another at another speed than their file's, or one part. */
type Run = Part[];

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

/** What changes the speed runs through all of a run: begun anew in the middle of a sound, it would click. */
function runsOf(parts: Part[]): Run[] {
  const runs: Run[] = [];
  for (const part of parts.toSorted((a, b) => a.first - b.first)) {
    const run = runs.findLast((before) => goesOn(before.at(-1)!, part));
    if (run) run.push({ ...part, gap: 0 });
    else runs.push([part]);
  }
  return runs;
}

/** Seconds of a file: times on the timeline are rounded. */
const SAME_MOMENT = 0.001;

function goesOn(before: Part, part: Part): boolean {
  const { speed } = part.entry;
  const isNext = before.end === part.first && Math.abs(before.to - part.from) < SAME_MOMENT;
  return isNext && speed !== 1 && speed === before.entry.speed && isSameSound(before, part);
}

function isSameSound({ entry: a }: Part, { entry: b }: Part): boolean {
  return a.path === b.path && a.heard === b.heard;
}

/** Sounds that follow one another share a lane, so that a mix of a thousand cuts adds up two or three sounds. */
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

/** Decoders need some sound before the first that is heard: this many seconds of it. */
const LEAD = 0.5;

/** To open a file takes as long as to decode some seconds of it, and memory for its whole index. */
const SKIPPED_SECONDS = 10;
const RUNS_PER_READING = 8;

/** Groups what is read from one file in one go: cuts that follow one another there as they do in the lane. */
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

/** More take memory, for nothing. */
const ONE_THREAD = ['-threads', '1'];

function readingInput(runs: Run[]): string[] {
  const seek = seekPoint(runs);
  const length = Math.max(...runs.flat().map((part) => part.readTo)) - seek;
  // Sought at 0, a decoder would miss the packet that it begins with.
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

/** A run's parts as they are heard; its file is read from the second `seek` on. */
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

/** One part, as loud as it is heard and as long. */
function partFilters({ entry, first, end, gap, skipped }: Part): string {
  const { volume, volumeLine, duration, fadeIn, fadeOut } = entry;
  // Volume and fades count from the sound's own start.
  const filters = [`asetpts=PTS-STARTPTS+${skipped.toFixed(6)}/TB`];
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
  const runs = runsOf(heardParts(job));
  const isShort = (run: Run) => (run.at(-1)!.end - run[0]!.first) / RATE < SHORT;
  const short = runs.filter(isShort);
  const count = Math.ceil(lanesOf(short).flatMap(readingsOf).length / READINGS_AT_ONCE);
  // As many as two groups go at once, too.
  if (count <= 2) return { groups: [], others: job.audio };

  const size = Math.ceil(short.length / count);
  const groups: ExportJob[] = [];
  for (let i = 0; i < short.length; i += size) groups.push(jobFor(short.slice(i, i + size).flat(), job));
  const others = runs.filter((run) => !isShort(run)).flatMap((run) => run.map(({ entry }) => entry));
  return { groups, others };
}

/** The piece of an export in which these parts are heard. */
function jobFor(parts: Part[], job: ExportJob): ExportJob {
  // Whole samples, so that they keep theirs, and one more on either side: sounds begin and end between two.
  const first = Math.max(0, Math.min(...parts.map((part) => part.first)) - 1);
  const end = Math.min(Math.round(job.duration * RATE), Math.max(...parts.map((part) => part.end)) + 1);
  const audioStart = Math.max(0, job.audioStart ?? 0) + first / RATE;
  return { ...job, audio: parts.map(({ entry }) => entry), audioStart, duration: (end - first) / RATE };
}
