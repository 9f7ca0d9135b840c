import { spawnSync } from 'node:child_process';
import {
  copyFileSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { availableParallelism } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { expect, test } from 'vitest';
import type { Asset } from '#shared/project.ts';
import { ffmpeg, lavfiInput, makeMedia, mediaFolder, mountDisk, unmount } from './testMedia.ts';

const { makeLevels, makePeaks, makeThumbs } = await import('./analysis.ts');
const { makeProxy } = await import('./proxies.ts');

/** What these jobs read of a media item; a silent video unless the fields say otherwise. */
function media(path: string, fields: Partial<Asset> = {}): Asset {
  const video = { kind: 'video', width: 320, height: 180, fps: 25, hasVideo: true, hasAudio: false } as const;
  return { id: 'id', path, name: '', codec: '', size: 0, duration: 1, ...video, ...fields };
}

const sound = (path: string) => media(path, { kind: 'audio', hasVideo: false, hasAudio: true });

/** The first letters of the colours along the middle of a picture, one for every so many pixels. */
function colours(path: string | undefined, height: number, step: number): string {
  const pixels = ffmpeg('-i', path ?? '', '-pix_fmt', 'rgb24', '-f', 'rawvideo', '-');
  const width = pixels.length / 3 / height;
  return Array.from({ length: width / step }, (_, i) => {
    const at = 3 * (Math.floor(height / 2) * width + i * step + Math.floor(step / 2));
    return pixels[at]! > 200 ? 'r' : pixels[at + 2]! > 200 ? 'b' : '?';
  }).join('');
}

test('a video has a thumbnail, and a strip that shows each moment in its place', async () => {
  // Red, then blue, and its sound goes on for another second.
  const film = lavfiInput("color=red:s=320x180:r=25:d=3,drawbox=color=blue:t=fill:enable='gte(t,1.5)'");
  const asset = media(makeMedia('film.mp4', ...film, '-pix_fmt', 'yuv420p'), { duration: 4 });
  const { thumb } = await makeThumbs(asset);
  const { strip } = await makeThumbs({ ...asset, thumb });
  expect(colours(thumb, 180, 320)).toBe('r');
  expect(strip).toMatchObject({ count: 8, tileW: 96, tileH: 54, interval: 0.5 });
  expect(colours(strip?.path, 54, 96)).toBe('rrrbbbbb');
});

test('a video of a single frame has a thumbnail too', async () => {
  const path = makeMedia('brief.mp4', ...lavfiInput('color=red:s=320x180:r=25:d=0.04'), '-pix_fmt', 'yuv420p');
  expect((await makeThumbs(media(path, { duration: 5 }))).thumb).toBeTruthy();
});

test('a long video’s strip is made from its key frames', async () => {
  const film = lavfiInput("color=red:s=64x36:r=2:d=400,drawbox=color=blue:t=fill:enable='gte(t,200)'");
  const path = makeMedia('long.mp4', ...film, '-g', '4', '-pix_fmt', 'yuv420p');
  const { strip } = await makeThumbs(media(path, { duration: 400, thumb: 'there' }));
  expect(strip).toMatchObject({ count: 160, interval: 2.5 });
  expect(colours(strip?.path, 54, 96)).toMatch(/^r{79,81}b{79,81}$/);
});

test('a picture has a thumbnail only, a sound neither', async () => {
  for (const name of ['20%discount.png', 'photo.jpg']) {
    const path = makeMedia(name, ...lavfiInput('color=red:s=64x32'), '-frames:v', '1', '-update', '1');
    expect(await makeThumbs(media(path, { kind: 'image' }))).toEqual({ thumb: expect.stringMatching(/-thumb\.jpg$/) });
  }
  expect(await makeThumbs(sound('/a.wav'))).toEqual({});
});

test('a black logo can be told from what is free around it', async () => {
  const square = 'format=rgba,crop=32,pad=64:32:16:0:black@0';
  const path = makeMedia(
    'logo.png',
    ...lavfiInput('color=black:s=64x32'),
    '-vf',
    square,
    '-frames:v',
    '1',
    '-update',
    '1',
  );
  const { thumb } = await makeThumbs(media(path, { kind: 'image' }));
  const [free, logo] = ['crop=8:8:8:80', 'crop=8:8:160:80'].map((part) =>
    ffmpeg('-i', thumb ?? '', '-vf', `${part},format=gray`, '-f', 'rawvideo', '-').at(0),
  );
  expect([free! > 80, logo! < 20]).toEqual([true, true]);
});

test('peaks and levels measure every 20 and 10 ms', async () => {
  const loudThenSilent = lavfiInput("aevalsrc='if(lt(t,1),0.5*sin(1000*PI*t),0)':s=48000:d=3.005");
  const asset = sound(makeMedia('tone.wav', ...loudThenSilent));
  const [peaks, levels] = await Promise.all([makePeaks(asset), makeLevels(asset)]);
  const peakBytes = readFileSync(peaks?.path ?? '');
  expect([peaks?.perSecond, peakBytes.length, peakBytes[20], peakBytes[120]]).toEqual([50, 151, 128, 0]);
  const levelBytes = new Int8Array(readFileSync(levels?.path ?? ''));
  expect([levels?.perSecond, levelBytes.length, levelBytes[40], levelBytes[250]]).toEqual([100, 301, -9, -100]);
});

test('a mains hum is no loudness', async () => {
  const { path } =
    (await makeLevels(sound(makeMedia('hum.wav', ...lavfiInput("aevalsrc='0.2*sin(100*PI*t)':d=1"))))) ?? {};
  expect(new Int8Array(readFileSync(path ?? ''))[50]).toBeLessThan(-35);
});

test('equal requests share one job, and a changed file is measured again', async () => {
  const path = makeMedia('b.wav', ...lavfiInput('sine=d=0.1'));
  const asset = sound(path);
  const [first, second] = await Promise.all([makePeaks(asset), makePeaks(asset)]);
  expect(first).toEqual(second);
  const peaks = first?.path ?? '';
  const made = statSync(peaks).mtimeMs;
  expect((await makePeaks(asset))?.path).toBe(peaks);
  expect(statSync(peaks).mtimeMs).toBe(made);
  utimesSync(path, 1, 1);
  expect((await makePeaks(asset))?.path).not.toBe(peaks);
});

test('many files keep the cores busy, and no more programs run than there are cores', async () => {
  const one = makeMedia('many.wav', ...lavfiInput('sine=d=20'));
  const assets = Array.from({ length: availableParallelism() + 3 }, (_, i) => {
    const path = join(mediaFolder, `many${i}.wav`);
    copyFileSync(one, path);
    return sound(path);
  });
  let done = false;
  const jobs = Promise.all(assets.map(makePeaks)).finally(() => {
    done = true;
  });
  const counts: number[] = [];
  while (!done) {
    const found = spawnSync('pgrep', ['-c', '-x', 'ffmpeg', '-P', String(process.pid)]);
    counts.push(Number(found.stdout));
    await pause(20);
  }
  expect(await jobs).not.toContain(null);
  expect(Math.max(...counts)).toBeGreaterThan(1);
  expect(Math.max(...counts)).toBeLessThanOrEqual(availableParallelism());
});

test('a job that fails leaves nothing in the cache', async () => {
  const path = join(mediaFolder, 'broken.mp4');
  writeFileSync(path, 'no film');
  const asset = media(path, { hasAudio: true });
  const cached = () => readdirSync(join(mediaFolder, 'data', 'cache'));
  const before = cached();
  expect(await Promise.all([makeThumbs(asset), makePeaks(asset), makeProxy(asset, 'encoded')])).toEqual([
    {},
    null,
    null,
  ]);
  expect(cached()).toEqual(before);
  expect(before.join()).not.toContain('unfinished');
});

test('what a full disk had no room for comes once there is some', async ({ skip, onTestFinished }) => {
  const path = makeMedia(
    'late.mp4',
    ...lavfiInput('testsrc=s=320x180:r=25:d=1'),
    ...lavfiInput('sine=d=1'),
    '-pix_fmt',
    'yuv420p',
  );
  const data = join(mediaFolder, 'data');
  mkdirSync(data, { recursive: true });
  skip(!mountDisk(data), 'needs root, to make a small disk');
  onTestFinished(() => unmount(data));
  mkdirSync(join(data, 'cache'));
  const filler = join(data, 'filler');
  spawnSync('sh', ['-c', 'cat /dev/zero > "$0"', filler]);

  let ended = false;
  const asset = media(path, { hasAudio: true });
  const jobs = Promise.all([makeThumbs(asset), makeThumbs({ ...asset, thumb: 'there' }), makePeaks(asset)]).finally(
    () => {
      ended = true;
    },
  );
  expect(await makeLevels(asset)).toBeNull();
  await pause(500);
  expect(ended).toBe(false);
  rmSync(filler);
  expect(await jobs).toMatchObject([{ thumb: expect.any(String) }, { strip: { count: 2 } }, { perSecond: 50 }]);
});
