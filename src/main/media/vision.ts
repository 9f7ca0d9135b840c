/**
 * Makes mattes, motion tracks and skin tones with the vision helper (src/vision), which is a separate program. Its
 * files are kept in the cache.
 */

import { createHash, randomUUID } from 'node:crypto';
import { mkdir } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { createInterface } from 'node:readline';
import type { Readable } from 'node:stream';
import type { MatteFile, MatteRequest, SkinTone, TrackFile } from '#shared/media.ts';
import { MATTE_FILE_SHAPE, TRACK_FILE_SHAPE } from '#shared/records.ts';
import { all, isRecord, number, parseJson, record, type Shape } from '#shared/shape.ts';
import { FLAT_TOLERANCE } from '#shared/tracking/mattes.ts';
import { type TrackRequest, type TrackSpec, trackName } from '#shared/tracking/motionTrack.ts';
import { dataPath, shipped } from '../folders.ts';
import { createJobQueue } from '../jobQueue.ts';
import { fileExists, flushAndRename, readJson, withTempFile, writeWhole } from '../wholeFile.ts';
import { IDLE_LIMIT, spawnProgram } from './programs.ts';
import { fileState } from './source.ts';

type Span = { start?: number; end?: number };
type Message = Record<string, unknown>;
type Progress = { progress: number; fps?: number };

/** How long the helper has to end ffmpeg and delete its unfinished files, in milliseconds. */
const GRACE = 3000;
/** In some films, everything before a moment has to be read to reach it. */
const SILENCE = 10 * IDLE_LIMIT;

/** Runs the helper, and returns its last message. Fails with the error that it names. */
async function runHelper(
  args: string[],
  signal?: AbortSignal,
  onProgress?: (progress: Progress) => void,
): Promise<Message> {
  const helper = shipped('bin', 'zaverel-vision');
  if (!(await fileExists(helper))) throw new Error('no-helper');
  const { stdin, stdout, ended } = spawnProgram(process.execPath, [helper, ...args], {
    // With this, Electron runs it as Node does.
    env: { ELECTRON_RUN_AS_NODE: '1' },
    background: true,
    grace: GRACE,
    idleLimit: SILENCE,
    signal,
    onStdout: () => {},
  });
  stdin?.end();
  const ends: Message[] = [];
  lines(stdout, (said) => {
    const { progress, fps, error, done } = said;
    if (typeof progress === 'number') onProgress?.({ progress, ...(typeof fps === 'number' && { fps }) });
    if (typeof error === 'string' || done === true) ends.push(said);
  });
  const { stderr } = await ended;
  // Without `stdout`, it didn't start.
  const [end = { error: stdout ? 'stopped' : stderr }] = ends;
  if (typeof end.error === 'string') throw new Error(end.error);
  return end;
}

/** Calls `each` for every line of JSON that a program prints. */
function lines(output: Readable | null, each: (said: Message) => void): void {
  if (!output) return;
  createInterface({ input: output }).on('line', (line) => {
    const said = parseJson(line);
    if (isRecord(said)) each(said);
  });
}

/** Returns the parts of a value that fit the shape; null when none do. */
function readShape<T>(shape: Shape<T>, value: unknown): T | null {
  return shape(value, new Map()) ?? null;
}

/** How the helper makes one kind of file. */
type Kind<Request, File> = {
  /** The file's name in the cache. It depends on everything that the file is made from. */
  nameOf: (request: Request, state: string) => string;
  args: (request: Request) => string[];
  /** Reads the file's record, if the cache has it. */
  find: (path: string) => Promise<File | null>;
  /** Makes the file's record from the helper's last message. */
  record: (path: string, said: Message) => Promise<File | null>;
  /** The queue in which it waits. */
  queueOf: (request: Request) => ReturnType<typeof createJobQueue>;
};

type JobEvent<File> = { jobId: string } & (Progress | { error: string } | { file: File });
type Send<File> = (event: JobEvent<File>) => void;

/** A file that is being made. Equal requests share it, and it is stopped when all of them are cancelled. */
type RunningFile<File> = { file: Promise<File>; askers: Set<(progress: Progress) => void>; stop: AbortController };

/** Functions that cancel each job, by its id. */
const jobs = new Map<string, () => void>();
const running = new Set<Promise<unknown>>();

/**
 * Returns the function that starts jobs for one kind of file. It returns a job's id at once, and sends progress and
 * result.
 */
function createMaker<Request extends { input: string }, File>(kind: Kind<Request, File>) {
  const files = new Map<string, RunningFile<File>>();

  function share(path: string, request: Request): RunningFile<File> {
    const known = files.get(path);
    if (known) return known;
    const askers: RunningFile<File>['askers'] = new Set();
    const stop = new AbortController();
    const file = makeFile(kind, path, request, stop.signal, (progress) => {
      for (const onProgress of askers) onProgress(progress);
    });
    const shared = { file, askers, stop };
    files.set(path, shared);
    running.add(file);
    const forget = () => {
      running.delete(file);
      if (files.get(path) === shared) files.delete(path);
    };
    file.then(forget, forget);
    return shared;
  }

  async function follow(jobId: string, request: Request, send: Send<File>, stopped: AbortSignal): Promise<void> {
    const path = dataPath('cache', kind.nameOf(request, await stateOf(request.input)));
    stopped.throwIfAborted();
    const { file, askers, stop } = share(path, request);
    const onProgress = (progress: Progress) => send({ jobId, ...progress });
    askers.add(onProgress);
    const gone = new Promise<never>((_, reject) => {
      stopped.addEventListener('abort', () => {
        askers.delete(onProgress);
        if (askers.size === 0) {
          files.delete(path);
          stop.abort();
        }
        reject(stopped.reason);
      });
    });
    send({ jobId, file: await Promise.race([file, gone]) });
  }

  return (request: Request, send: Send<File>): string => {
    const jobId = randomUUID();
    const stop = new AbortController();
    jobs.set(jobId, () => stop.abort(new Error('stopped')));
    follow(jobId, request, send, stop.signal)
      .catch((error) => send({ jobId, error: error instanceof Error ? error.message : String(error) }))
      .finally(() => jobs.delete(jobId));
    return jobId;
  };
}

async function makeFile<Request, File>(
  { find, queueOf, args, record }: Kind<Request, File>,
  path: string,
  request: Request,
  signal: AbortSignal,
  onProgress: (progress: Progress) => void,
): Promise<File> {
  const found = await find(path);
  if (found) return found;
  return queueOf(request)(() => {
    signal.throwIfAborted();
    // In a folder of its own, the unfinished files of a killed helper are deleted too.
    return withTempFile(path, async (folder) => {
      await mkdir(folder);
      const output = join(folder, basename(path));
      const said = await runHelper([...args(request), '--output', output], signal, onProgress);
      await flushAndRename(output, path);
      const file = await record(path, said);
      if (!file) throw new Error('stopped');
      return file;
    });
  });
}

/** Changes when the file changes, so that older results aren't used any more. */
async function stateOf(path: string): Promise<string> {
  const file = await fileState(path).catch(() => null);
  return file ? `${file.size}|${file.modified}` : '';
}

function digest(...parts: string[]): string {
  return createHash('sha1').update(parts.join('|')).digest('hex').slice(0, 20);
}

function rangeName({ start = 0, end }: Span): string {
  return `${start.toFixed(2)}-${end?.toFixed(2) ?? 'end'}`;
}

/** The helper's options by their names, without those that have no value. */
function options(values: Record<string, string | number | number[] | undefined>): string[] {
  return Object.entries(values).flatMap(([name, value]) => (value === undefined ? [] : [`--${name}`, String(value)]));
}

const recordPath = (path: string) => `${path}.json`;

/** Mattes of films take minutes, so they have their own queue. */
const inFilmQueue = createJobQueue(2);
const inShortQueue = createJobQueue(2);

export const startMatte = createMaker<MatteRequest, MatteFile>({
  nameOf: ({ input, image, mode, point, tolerance = FLAT_TOLERANCE, inner = true, ...range }, state) => {
    // The number grows when people are found in a better way, so that old mattes aren't used.
    const kind = mode === 'person' ? 'personv2' : mode;
    const place = point ? [point.x.toFixed(3), point.y.toFixed(3), point.t.toFixed(2)].join() : '';
    const flat = mode === 'flat' ? `${tolerance.toFixed(2)},${inner ? 1 : 0}` : '';
    return `matte-${digest(input, state, kind, place, rangeName(range), flat)}${image ? '.png' : '.mp4'}`;
  },
  args: ({ input, image, mode, point, start, end, tolerance = FLAT_TOLERANCE, inner = true }) => [
    image ? 'image' : 'video',
    ...options({ input, mode, point: point && [point.x, point.y], at: point?.t, start, end }),
    ...(mode === 'flat' ? options({ tolerance, inner: inner ? 1 : 0 }) : []),
  ],
  find: async (path) => {
    const file = readShape(MATTE_FILE_SHAPE, await readJson(recordPath(path)));
    return file && (await fileExists(path)) ? { ...file, path } : null;
  },
  record: async (path, { done: _, ...said }) => {
    const file = readShape(MATTE_FILE_SHAPE, { ...said, path });
    if (file) await writeWhole(recordPath(path), JSON.stringify(file));
    return file;
  },
  queueOf: ({ image }) => (image ? inShortQueue : inFilmQueue),
});

export const startTrack = createMaker<TrackRequest, TrackFile>({
  nameOf: ({ input, spec, ...range }, state) => `track-${digest(input, state, trackName(spec), rangeName(range))}.json`,
  args: ({ input, spec, start, end }) => [
    'track',
    ...options({ input, mode: spec.mode, at: spec.t, ...placeOf(spec), start, end }),
  ],
  // The file itself holds its span.
  find: async (path) => {
    const data = await readJson(path);
    return isRecord(data) ? readShape(TRACK_FILE_SHAPE, { path, start: data.start, end: data.end }) : null;
  },
  record: async (path, { start, end }) => readShape(TRACK_FILE_SHAPE, { path, start, end }),
  queueOf: () => inShortQueue,
});

function placeOf(spec: TrackSpec): Record<string, number[]> {
  switch (spec.mode) {
    case 'camera':
      return {};
    case 'quad':
      return { quad: spec.pts };
    case 'box':
      return { box: [spec.x, spec.y, spec.w, spec.h] };
    default:
      return { point: [spec.x, spec.y] };
  }
}

/** Cancels a job of `startMatte` or `startTrack`, if it still runs. */
export function cancelMatte(jobId: string): void {
  jobs.get(jobId)?.();
}

/** Cancels all jobs, and waits until no helper runs and no unfinished file is left. */
export async function cancelAllMattes(): Promise<void> {
  for (const stop of jobs.values()) stop();
  await Promise.allSettled(running);
}

const SKIN = record<SkinTone>(all(number, 'hue', 'hueSpread', 'satLow', 'satHigh', 'lumLow', 'lumHigh'), {});

export async function skinTone(input: string, start?: number, end?: number): Promise<SkinTone | { error: string }> {
  const stop = new AbortController();
  const jobId = randomUUID();
  jobs.set(jobId, () => stop.abort());
  const asked = runHelper(['skin', ...options({ input, start, end })], stop.signal);
  running.add(asked);
  try {
    const { done: _, ...tone } = await asked;
    return readShape(SKIN, tone) ?? { error: 'stopped' };
  } catch (error) {
    return { error: error instanceof Error ? error.message : String(error) };
  } finally {
    jobs.delete(jobId);
    running.delete(asked);
  }
}
