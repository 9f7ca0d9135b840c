import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { symlinkSync, writeFileSync } from 'node:fs';
import { type AddressInfo, createServer } from 'node:net';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import type { Asset } from '#shared/project.ts';
import { lavfiInput, makeMedia, mediaFolder } from './testMedia.ts';

const { makeLevels, makePeaks, makeThumbs } = await import('./analysis.ts');
const { makeProxy } = await import('./proxies.ts');
const { exportStart, stopExports } = await import('./export.ts');
const { probe } = await import('./probe.ts');

/** Addresses that a stranger's project could make the host call. */
const server = createServer((socket) => {
  calls++;
  socket.destroy();
});
let calls = 0;
let address = '';
let film = '';

beforeAll(async () => {
  await once(server.listen(0, '127.0.0.1'), 'listening');
  address = `127.0.0.1:${(server.address() as AddressInfo).port}`;
  film = makeMedia('film.ts', ...lavfiInput('testsrc=s=64x36:r=10:d=1'), ...lavfiInput('sine=d=1'));
});
afterAll(() => server.close());

function written(name: string, ...lines: string[]): string {
  const path = join(mediaFolder, name);
  writeFileSync(path, lines.join('\n'));
  return path;
}

function pipe(): string {
  const path = join(mediaFolder, 'pipe.mp4');
  execFileSync('mkfifo', [path]);
  return path;
}

function endless(): string {
  const path = join(mediaFolder, 'endless.mp3');
  symlinkSync('/dev/zero', path);
  return path;
}

const playlist = (segment: string) => ['#EXTM3U', '#EXT-X-TARGETDURATION:1', '#EXTINF:1,', segment, '#EXT-X-ENDLIST'];
const SDP = ['v=0', 'o=- 0 0 IN IP4 127.0.0.1', 's=x', 'c=IN IP4 127.0.0.1', 't=0 0', 'm=video 5004 RTP/AVP 26'];

describe('never opened as media', () => {
  test.each([
    ['a web address', () => `http://${address}/film.mp4`],
    ['a network address', () => `tcp://${address}`],
    ['files joined by ffmpeg', () => `concat:${film}|${film}`],
    ['a part of a file', () => `subfile,,start,0,end,0,,:${film}`],
    ['a playlist that is called a film', () => written('list.mp4', ...playlist('film.ts'))],
    ['a playlist of addresses', () => written('web.mp4', ...playlist(`http://${address}/film.ts`))],
    ['a list of files', () => written('joined.mkv', 'ffconcat version 1.0', 'file film.ts')],
    ['the description of a stream', () => written('stream.mov', ...SDP)],
    ['a pipe', pipe],
    ['a device', endless],
  ])('%s', async (_, strange) => {
    const path = strange();
    const asset: Asset = {
      ...{ id: 'id', path, name: '', codec: '', size: 0, kind: 'video', duration: 1 },
      ...{ width: 64, height: 36, fps: 10, hasVideo: true, hasAudio: true },
    };
    expect(await probe(path, 'id')).toBeNull();
    const jobs = [makeThumbs(asset), makePeaks(asset), makeLevels(asset), makeProxy(asset, 'encoded')];
    expect(await Promise.all(jobs)).toEqual([{}, null, null, null]);
    expect(calls).toBe(0);
  });
});

test('an export’s sounds go through the same gate', async () => {
  const size = { width: 64, height: 36, fps: 10, duration: 1, bitrate: 100 };
  const settings = {
    ...size,
    outPath: join(mediaFolder, 'out.mp4'),
    codec: 'h264' as const,
    loudness: -14,
    sources: [],
  };
  const sound = { start: 0, duration: 1, offset: 0, speed: 1, volume: 1, fadeIn: 0, fadeOut: 0 };
  const begin = (path: string) => exportStart({ ...settings, audio: [{ ...sound, path }] });
  for (const [path, error] of [
    [`http://${address}/a.wav`, 'file-gone'],
    [`concat:${film}`, 'file-gone'],
    [written('list.wav', ...playlist('film.ts')), 'file-unreadable'],
    [join(mediaFolder, 'pipe.mp4'), 'file-unreadable'],
  ] as const) {
    expect(await begin(path), path).toMatchObject({ ok: false, error });
  }
  expect(calls).toBe(0);
  expect(await begin(film)).toEqual(expect.any(String));
  await stopExports();
});
