import { spawnSync } from 'node:child_process';
import { copyFileSync, readdirSync, readFileSync, statSync, truncateSync, utimesSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { expect, test } from 'vitest';
import type { Asset } from '#shared/project.ts';
import { ffmpeg, folder, make, source } from './testMedia.ts';

const { makeLevels, makePeaks, makeProxy, makeThumbs } = await import('./analysis.ts');
const { probe } = await import('./probe.ts');

async function assetOf(path: string): Promise<Asset> {
  const asset = await probe(path, 'id');
  if (!asset) throw new Error(`${path} can’t be probed`);
  return asset;
}

const cached = () => readdirSync(join(folder, 'data', 'cache'));

/** Red, green and blue of a picture's pixel. */
function colour(path: string, x: number, y: number): number[] {
  return [...ffmpeg('-i', path, '-vf', `crop=1:1:${x}:${y}:exact=1,format=rgb24`, '-f', 'rawvideo', '-')];
}

test('a video has a thumbnail and a strip that shows each moment in its place', async () => {
  // Red for three seconds, then blue.
  const film = source("color=red:s=320x180:r=25:d=6,drawbox=color=blue:t=fill:enable='gte(t,3)'");
  const asset = await assetOf(make('film.mp4', ...film, '-pix_fmt', 'yuv420p'));
  const { thumb, strip } = await makeThumbs(asset);
  expect(await assetOf(thumb ?? '')).toMatchObject({ width: 320, height: 180 });
  expect(strip).toMatchObject({ count: 12, tileW: 96, tileH: 54, interval: 0.5 });
  expect(await assetOf(strip?.path ?? '')).toMatchObject({ width: 12 * 96, height: 54 });
  const [early, late] = [colour(strip?.path ?? '', 4 * 96 + 40, 20), colour(strip?.path ?? '', 7 * 96 + 40, 20)];
  expect(early[0]).toBeGreaterThan(200);
  expect(late[2]).toBeGreaterThan(200);
});

test('the last frame fills the strip where the sound goes on alone', async () => {
  const frame = source('color=red:s=320x180:r=25:d=0.04');
  const asset = await assetOf(make('brief.mp4', ...frame, ...source('sine=d=1.2'), '-pix_fmt', 'yuv420p'));
  const { thumb, strip } = await makeThumbs(asset);
  expect(thumb).toBeTruthy();
  expect(strip?.count).toBe(3);
  expect(colour(strip?.path ?? '', 2 * 96 + 40, 20)[0]).toBeGreaterThan(200);
});

test('a long video’s strip is made from its key frames', async () => {
  const film = source("color=red:s=64x36:r=2:d=400,drawbox=color=blue:t=fill:enable='gte(t,200)'");
  const { strip } = await makeThumbs(await assetOf(make('long.mp4', ...film, '-g', '4', '-pix_fmt', 'yuv420p')));
  expect(strip).toMatchObject({ count: 160, interval: 2.5 });
  expect(colour(strip?.path ?? '', 77 * 96, 20)[0]).toBeGreaterThan(200);
  expect(colour(strip?.path ?? '', 83 * 96, 20)[2]).toBeGreaterThan(200);
});

test('a picture has a thumbnail only, a sound neither', async () => {
  const picture = await assetOf(
    make('20%discount.png', ...source('color=red:s=64x32'), '-frames:v', '1', '-update', '1'),
  );
  expect(await makeThumbs(picture)).toEqual({ thumb: expect.stringMatching(/-thumb\.jpg$/) });
  const sound = await assetOf(make('a.wav', ...source('sine=d=0.1')));
  expect(await makeThumbs(sound)).toEqual({});
});

test('peaks and levels measure every 20 and 10 ms', async () => {
  const loudThenSilent = source("aevalsrc='if(lt(t,1),if(lt(mod(t,0.01),0.005),1,-1),0)':s=48000:d=3.005");
  const asset = await assetOf(make('square.wav', ...loudThenSilent));
  const [peaks, levels] = await Promise.all([makePeaks(asset), makeLevels(asset)]);
  const peakBytes = readFileSync(peaks?.path ?? '');
  expect([peaks?.perSecond, peakBytes.length, peakBytes[20], peakBytes[120]]).toEqual([50, 151, 255, 0]);
  const levelBytes = new Int8Array(readFileSync(levels?.path ?? ''));
  expect([levels?.perSecond, levelBytes.length, levelBytes[40], levelBytes[250]]).toEqual([100, 301, 0, -100]);
  const silent = await assetOf(make('silent.mp4', ...source('color=s=32x32:d=1')));
  expect([await makePeaks(silent), await makeLevels(silent)]).toEqual([null, null]);
});

test('equal requests share one job, and a changed file is measured again', async () => {
  const path = make('b.wav', ...source('sine=d=2'));
  const asset = await assetOf(path);
  const both = await Promise.all([makePeaks(asset), makePeaks(asset)]);
  expect(both[0]).toEqual(both[1]);
  const { path: peaks = '' } = both[0] ?? {};
  const made = statSync(peaks).mtimeMs;
  expect((await makePeaks(asset))?.path).toBe(peaks);
  expect(statSync(peaks).mtimeMs).toBe(made);
  utimesSync(path, 1, 1);
  expect((await makePeaks(asset))?.path).not.toBe(peaks);
});

test('many files keep the cores busy, and no more programs run than there are cores', async () => {
  const one = await assetOf(make('many.wav', ...source('sine=d=20')));
  const assets = Array.from({ length: availableParallelism() + 6 }, (_, i) => {
    const path = join(folder, `many${i}.wav`);
    copyFileSync(one.path, path);
    return { ...one, path };
  });
  let done = false;
  const jobs = Promise.all(assets.map(makePeaks)).finally(() => {
    done = true;
  });
  const counts: number[] = [];
  while (!done) {
    const found = spawnSync('pgrep', ['-c', '-x', 'ffmpeg', '-P', String(process.pid)]);
    counts.push(Number(found.stdout));
    await pause(1);
  }
  expect(await jobs).not.toContain(null);
  expect(Math.max(...counts)).toBeGreaterThan(1);
  expect(Math.max(...counts)).toBeLessThanOrEqual(availableParallelism());
});

test('a preview copy is made of odd sizes and of sounds with a cover', async () => {
  const film = make('odd.webm', ...source('testsrc=s=321x181:d=1'), ...source('sine=d=1'), '-c:v', 'libvpx');
  const copy = await makeProxy(await assetOf(film));
  expect(await assetOf(copy ?? '')).toMatchObject({ kind: 'video', codec: 'h264', width: 320, hasAudio: true });
  const cover = [...source('sine=d=1'), ...source('color=s=64x64:d=0.1'), '-map', '0', '-map', '1', '-frames:v', '1'];
  const song = await makeProxy(await assetOf(make('song.mp3', ...cover)));
  expect(await assetOf(song ?? '')).toMatchObject({ kind: 'audio', codec: 'aac' });
});

test('a job that fails leaves nothing in the cache', async () => {
  const path = make('broken.mp4', ...source('testsrc=s=320x180:d=1'));
  const asset = { ...(await assetOf(path)), hasAudio: true };
  truncateSync(path, 1000);
  const before = cached();
  expect(await Promise.all([makeThumbs(asset), makePeaks(asset), makeProxy(asset)])).toEqual([{}, null, null]);
  expect(cached()).toEqual(before);
  expect(before.filter((name) => name.includes('.part'))).toEqual([]);
});
