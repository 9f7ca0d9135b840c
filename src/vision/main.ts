/**
 * The vision helper: a program that finds people, faces, surfaces and camera movement in media files. The host runs it
 * (main/media/vision.ts). It prints its progress as lines of JSON, and "done" or "error" in the last one.
 */

import './setup.ts';
import { writeFile } from 'node:fs/promises';
import { flushAndRename, withTempFile } from '#main/wholeFile.ts';
import type { Asset } from '#shared/project.ts';
import type { Span } from '#shared/timeline/tracks.ts';
import { FLAT_TOLERANCE } from '#shared/tracking/mattes.ts';
import type { TrackSpec } from '#shared/tracking/motionTrack.ts';
import type { ProgressListener } from './film.ts';
import { makeTrack } from './follow/track.ts';
import { openMedia } from './frames.ts';
import { type MatteSpec, makeMatteFilm, makeMattePicture } from './matte/matte.ts';
import { measureSkinTone } from './skinTone.ts';

/** The program's options by their names. */
type Options = Map<string, string>;

/** Writes its result to `output`. What it returns is printed with "done". */
type Command = (media: Asset, options: Options, output: string, tell: ProgressListener) => Promise<object>;

const COMMANDS: Record<string, Command> = {
  track: async (media, options, output, tell) => {
    const track = await makeTrack(media, trackSpec(options), spanOf(media, options), tell);
    await writeFile(output, JSON.stringify(track));
    return { start: track.start, end: track.end };
  },
  video: (media, options, output, tell) =>
    makeMatteFilm(media, matteRequest(options), spanOf(media, options), output, tell),
  image: (media, options, output) => makeMattePicture(media, matteRequest(options), output),
};

async function run(command: string, options: Options): Promise<object> {
  const media = await openMedia(word(options, 'input'));
  if (command === 'skin') return measureSkinTone(media, spanOf(media, options));
  const make = COMMANDS[command];
  if (!make) throw new Error('Say “track”, “image”, “video” or “skin” first');
  const output = word(options, 'output');
  return withTempFile(output, async (unfinished) => {
    const result = await make(media, options, unfinished, teller());
    await flushAndRename(unfinished, output);
    return result;
  });
}

function word(options: Options, name: string): string {
  const value = options.get(name);
  if (value === undefined) throw new Error(`--${name} is missing`);
  return value;
}

function numbers(options: Options, name: string, count: number): number[] {
  const values = word(options, name).split(',').map(Number);
  if (values.length !== count || !values.every(Number.isFinite)) throw new Error(`--${name} takes ${count} numbers`);
  return values;
}

function number(options: Options, name: string, otherwise: number): number {
  return options.has(name) ? numbers(options, name, 1)[0]! : otherwise;
}

/** The whole file, unless a part was asked for. */
function spanOf(media: Asset, options: Options): Span {
  return { start: number(options, 'start', 0), end: number(options, 'end', media.duration) };
}

function trackSpec(options: Options): TrackSpec {
  const mode = word(options, 'mode');
  const t = number(options, 'at', 0);
  if (mode === 'camera') return { mode, t };
  if (mode === 'quad') return { mode, t, pts: numbers(options, 'quad', 8) };
  if (mode === 'face' || mode === 'marks') {
    const [x, y] = numbers(options, 'point', 2);
    return { mode, t, x: x!, y: y! };
  }
  if (mode !== 'box') throw new Error(`There is no track of “${mode}”`);
  const [x, y, w, h] = numbers(options, 'box', 4);
  return { mode, t, x: x!, y: y!, w: w!, h: h! };
}

function matteRequest(options: Options): MatteSpec {
  const mode = word(options, 'mode');
  if (mode === 'person' || mode === 'subject' || mode === 'auto') return { mode };
  if (mode === 'flat') {
    return { mode, tolerance: number(options, 'tolerance', FLAT_TOLERANCE), inner: number(options, 'inner', 1) !== 0 };
  }
  if (mode !== 'object') throw new Error(`There is no matte of “${mode}”`);
  // An object can't be found without a point on it.
  if (!options.has('point')) throw new Error('nothing-there');
  const [x, y] = numbers(options, 'point', 2);
  return { mode, x: x!, y: y!, t: number(options, 'at', 0) };
}

/** Node's `parseArgs` would read "-0.1,0.2" as an option. */
function readOptions(words: string[]): Options {
  return new Map(words.flatMap((name, i) => (i % 2 === 0 ? [[name.replace(/^--/, ''), words[i + 1] ?? '']] : [])));
}

/** Milliseconds between two lines of progress. */
const PAUSE = 200;

function teller(): ProgressListener {
  const began = performance.now();
  let last = began;
  return (done, all) => {
    const now = performance.now();
    if (now - last < PAUSE) return;
    last = now;
    say({ progress: Math.min(0.99, done / all), fps: Math.round((done / (now - began)) * 1000) });
  };
}

function say(line: object): Promise<void> {
  return new Promise((resolve) => {
    process.stdout.write(`${JSON.stringify(line)}\n`, () => resolve());
  });
}

export async function main(): Promise<void> {
  // `process.exit` also ends ffmpeg, and deletes unfinished files.
  const stop = () => process.exit(1);
  for (const signal of ['SIGTERM', 'SIGINT', 'SIGHUP']) process.on(signal, stop);
  // Nobody listens any more.
  process.stdout.on('error', stop);

  const [command = '', ...words] = process.argv.slice(2);
  try {
    await say({ done: true, ...(await run(command, readOptions(words))) });
    process.exit();
  } catch (error) {
    await say({ error: error instanceof Error ? error.message : String(error) });
    stop();
  }
}
