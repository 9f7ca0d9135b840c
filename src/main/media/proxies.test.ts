import { statfsSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import { DISK_FULL } from '#shared/media.ts';
import type { Asset } from '#shared/project.ts';
import { ffmpeg, lavfiInput, makeMedia } from './testMedia.ts';

const { makeProxy } = await import('./proxies.ts');
const { probe } = await import('./probe.ts');

let isFull = false;
vi.mock('node:fs/promises', async (original) => ({
  ...(await original<typeof import('node:fs/promises')>()),
  statfs: async (path: string) => (isFull ? { bavail: 0, bsize: 1 } : statfsSync(path)),
}));

async function copyOf(path: string, way: 'kept' | 'encoded' = 'encoded'): Promise<Asset | null> {
  const copy = await makeProxy((await probe(path, 'id'))!, way);
  return copy === null ? null : probe(copy, 'copy');
}

/** The values of the first picture's pixels along its middle, at these shares of its width. */
function middle({ path, width, height }: Asset, shares: number[], format: string, ...decoder: string[]): number[][] {
  const pixels = ffmpeg(...decoder, '-i', path, '-frames:v', '1', '-pix_fmt', format, '-f', 'rawvideo', '-');
  const channels = pixels.length / width / height;
  return shares.map((share) => {
    const at = channels * (Math.floor(height / 2) * width + Math.floor(share * width));
    return [...pixels.subarray(at, at + channels)];
  });
}

test('odd sizes and sounds with a cover are copied', async () => {
  const film = makeMedia(
    'odd.webm',
    ...lavfiInput('testsrc=s=321x181:d=0.2'),
    ...lavfiInput('sine=d=0.2'),
    '-c:v',
    'libvpx',
  );
  const cover = [
    ...lavfiInput('sine=d=1'),
    ...lavfiInput('color=s=64x64:d=0.1'),
    '-map',
    '0',
    '-map',
    '1',
    '-frames:v',
    '1',
  ];
  expect(await copyOf(film)).toMatchObject({ kind: 'video', codec: 'h264', width: 322, height: 182, hasAudio: true });
  expect(await copyOf(makeMedia('song.mp3', ...cover))).toMatchObject({ codec: 'flac', width: 0, hasAudio: true });
});

test('pictures are kept where the players know them, unless they were taken in two halves', async () => {
  const film = [...lavfiInput('testsrc=s=320x180:r=25:d=0.4'), '-c:v', 'libx264', '-pix_fmt', 'yuv420p'];
  expect(await copyOf(makeMedia('plain.ts', ...film), 'kept')).toMatchObject({ codec: 'h264', duration: 0.4 });
  expect(await copyOf(makeMedia('halves.ts', ...film, '-x264-params', 'tff=1'), 'kept')).toBeNull();
  expect(await copyOf(makeMedia('other.mov', ...film.slice(0, 4), '-c:v', 'prores_ks'), 'kept')).toBeNull();
});

test('a full disk is told from a file that can’t be copied, and copies that are there need no room', async () => {
  const film = makeMedia('small.mov', ...lavfiInput('testsrc=s=64x36:d=0.2'), '-c:v', 'prores_ks');
  const picture = makeMedia('small.tiff', ...lavfiInput('testsrc=s=64x36:d=0.1'), '-frames:v', '1');
  isFull = true;
  for (const path of [film, picture]) await expect(copyOf(path)).rejects.toThrow(DISK_FULL);
  isFull = false;
  const copy = await copyOf(film);
  isFull = true;
  expect(await copyOf(film)).toEqual(copy);
  isFull = false;
});

test('what is seen through a picture is kept', async () => {
  const half = "format=yuva444p10le,geq=lum='lum(X,Y)':cb='cb(X,Y)':cr='cr(X,Y)':a='if(lt(X,W/2),0,512)'";
  const title = makeMedia(
    'title.mov',
    ...lavfiInput(`color=white:s=64x36:d=0.2,${half}`),
    '-c:v',
    'prores_ks',
    '-profile:v',
    '4',
  );
  const copy = await copyOf(title);
  const [left, right] = middle(copy!, [0.25, 0.75], 'rgba', '-c:v', 'libvpx-vp9');
  expect(left![3]).toBeLessThan(4);
  expect(Math.abs(right![3]! - 128)).toBeLessThan(4);
});

test.each([
  ['smpte2084', [388, 572, 769]],
  ['arib-std-b67', [397, 721, 940]],
])('a sheet of paper stays white in a copy of %s', async (transfer, [grey, white, lamp]) => {
  const steps = `format=yuv420p10le,geq=lum='if(lt(X,W/3),${grey},if(lt(X,W*2/3),${white},${lamp}))':cb=512:cr=512`;
  const colours = ['-color_primaries', 'bt2020', '-colorspace', 'bt2020nc', '-color_trc', transfer];
  const x265 = `log-level=error:colorprim=bt2020:transfer=${transfer}:colormatrix=bt2020nc`;
  const encoder = ['-c:v', 'libx265', '-x265-params', x265, ...colours];
  const copy = await copyOf(makeMedia(`${transfer}.mp4`, ...lavfiInput(`color=s=96x54:d=0.2,${steps}`), ...encoder));
  const [greyAfter, whiteAfter, lampAfter] = middle(copy!, [1 / 6, 1 / 2, 5 / 6], 'gray').map(([value]) => value!);
  expect(Math.abs(greyAfter! - 98)).toBeLessThan(8);
  expect(Math.abs(whiteAfter! - 244)).toBeLessThan(5);
  expect(lampAfter).toBeGreaterThan(whiteAfter! + 5);
});
