import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import type { MatteEvent, MatteRequest, TrackEvent } from '#shared/media.ts';
import { mediaFolder } from './testMedia.ts';

const { cancelAllMattes, cancelMatte, skinTone, startMatte, startTrack } = await import('./vision.ts');

const helper = join(mediaFolder, 'resources', 'bin', 'zaverel-vision');
const cache = join(mediaFolder, 'data', 'cache');
const log = join(mediaFolder, 'log');

/** Stands in for the helper: it notes how it was started, and does what its input says. */
const STAND_IN = `
const { appendFileSync, readFileSync, writeFileSync } = require('node:fs');
const words = process.argv.slice(2);
const option = (name) => words[words.indexOf('--' + name) + 1];
appendFileSync(${JSON.stringify(log)}, JSON.stringify({ pid: process.pid, words }) + '\\n');
const { says, hangs } = JSON.parse(readFileSync(option('input'), 'utf8'));
if (words.includes('--output')) writeFileSync(option('output'), '{"start":0,"end":4}');
process.stdout.write(says.slice(0, 12));
setTimeout(() => process.stdout.write(says.slice(12)), 50);
if (hangs) setInterval(() => {}, 1000);
`;

beforeEach(() => {
  rmSync(cache, { recursive: true, force: true });
  mkdirSync(join(helper, '..'), { recursive: true });
  writeFileSync(helper, STAND_IN);
  writeFileSync(log, '');
});

const DONE = { done: true, start: 0, end: 4, width: 64, height: 36 };
const HALF = { progress: 0.5, fps: 20 };

/** A media file for which the stand-in says these lines. */
function media(name: string, lines: unknown[], hangs = false): string {
  const path = join(mediaFolder, name);
  writeFileSync(path, JSON.stringify({ says: lines.map((line) => `${JSON.stringify(line)}\n`).join(''), hangs }));
  return path;
}

function started(): { pid: number; words: string[] }[] {
  const lines = readFileSync(log, 'utf8').split('\n').filter(Boolean);
  return lines.map((line) => JSON.parse(line));
}

function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}

/** Asks for a matte, and returns the result. */
async function matteOf(request: Partial<MatteRequest> & Pick<MatteRequest, 'input'>) {
  const events: MatteEvent[] = [];
  const id = startMatte({ image: false, mode: 'person', ...request }, (event) => events.push(event));
  expect(events).toEqual([]);
  await expect.poll(() => events.at(-1)).not.toHaveProperty('progress');
  expect(events.map((event) => event.jobId)).toEqual(events.map(() => id));
  return events.map(({ jobId: _, ...told }) => told);
}

const track = (input: string, events: TrackEvent[], start = 0) =>
  startTrack({ input, spec: { mode: 'face', x: 0.5, y: 0.4, t: 1 }, start }, (event) => events.push(event));

test('a matte is made once, and again when its file has changed', async () => {
  const input = media('film.mp4', ['noise', HALF, DONE]);
  const [progress, result] = await matteOf({ input, end: 4 });
  expect(progress).toEqual(HALF);
  const { path } = result && 'file' in result ? result.file : { path: '' };
  expect(result).toEqual({ file: { path, start: 0, end: 4, width: 64, height: 36 } });
  expect(readdirSync(cache).sort()).toEqual([path, `${path}.json`].map((file) => file.slice(cache.length + 1)));

  expect(await matteOf({ input, end: 4 })).toEqual([result]);
  expect(started()).toHaveLength(1);
  utimesSync(input, 1, 1);
  expect((await matteOf({ input, end: 4 })).at(-1)).not.toEqual(result);
  expect(started()).toHaveLength(2);
});

test('the helper is told all that was asked for', async () => {
  const input = media('logo.png', [DONE]);
  await matteOf({ input, image: true, mode: 'flat' });
  await matteOf({ input, mode: 'object', point: { x: 0.5, y: 0.25, t: 3 }, start: 1, end: 9 });
  await skinTone(input, 2);
  const quad = [-0.1, 0, 1, 0, 1, 1, 0, 1];
  startTrack({ input, spec: { mode: 'quad', pts: quad, t: 2 } }, () => {});
  await expect.poll(started).toHaveLength(4);
  expect(started().map(({ words }) => words.join(' ').replace(/ --output \S+/, ''))).toEqual([
    `image --input ${input} --mode flat --tolerance 0.25 --inner 1`,
    `video --input ${input} --mode object --point 0.5,0.25 --at 3 --start 1 --end 9`,
    `skin --input ${input} --start 2`,
    `track --input ${input} --mode quad --at 2 --quad ${quad}`,
  ]);
});

test('every failure is told by its name', async () => {
  expect(await matteOf({ input: media('a', [{ error: 'nothing-there' }]) })).toEqual([{ error: 'nothing-there' }]);
  expect(await matteOf({ input: media('b', [HALF]) })).toEqual([HALF, { error: 'stopped' }]);
  expect(await skinTone(media('c', [{ error: 'no-face' }]))).toEqual({ error: 'no-face' });
  rmSync(helper);
  expect(await matteOf({ input: media('d', [DONE]) })).toEqual([{ error: 'no-helper' }]);
  expect(readdirSync(cache)).toEqual([]);
});

test('equal requests share a helper, which ends with the last of them and leaves nothing', async () => {
  const input = media('face.mp4', [{ progress: 0.2 }], true);
  const events: TrackEvent[] = [];
  const [first, second] = [track(input, events), track(input, events)];
  await expect.poll(() => events).toHaveLength(2);
  const { pid } = started()[0]!;
  cancelMatte(first);
  await expect.poll(() => events.at(-1)).toEqual({ jobId: first, error: 'stopped' });
  expect(isRunning(pid)).toBe(true);
  cancelMatte(second);
  await expect.poll(() => [isRunning(pid), readdirSync(cache)]).toEqual([false, []]);
  expect(events.slice(2)).toEqual([first, second].map((jobId) => ({ jobId, error: 'stopped' })));
  expect(started()).toHaveLength(1);
});

test('few helpers run at once, and none is left at the end', async () => {
  const input = media('many.mp4', [{ progress: 0.2 }], true);
  const events: TrackEvent[] = [];
  for (let start = 0; start < 6; start++) track(input, events, start);
  const skin = skinTone(input);
  await expect.poll(() => [events.length, started().length]).toEqual([2, 3]);
  await cancelAllMattes();
  expect(started().map(({ pid }) => isRunning(pid))).toEqual([false, false, false]);
  expect(await skin).toEqual({ error: 'stopped' });
  expect(existsSync(cache) && readdirSync(cache)).toEqual([]);
  expect(events.slice(2).map((event) => 'error' in event && event.error)).toEqual(Array(6).fill('stopped'));
});
