import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { NO_ANSWER } from '#shared/media.ts';
import { askDrive, readAll, waitForDrive, watchDrives } from './drives.ts';
import { hangFolder, lavfiInput, makeMedia, mediaFolder } from './media/testMedia.ts';

let free: (() => void) | null = null;
afterEach(() => free?.());

test('a drive that hangs is given up, and holds neither other drives nor what waits for it', async ({ skip }) => {
  const [nas, desk] = ['nas', 'desk'].map((name) => join(mediaFolder, name));
  mkdirSync(nas!);
  const film = makeMedia('nas/film.mp4', ...lavfiInput('color=red:s=64x64:d=1'));
  const here = makeMedia('desk/here.mp4', ...lavfiInput('color=red:s=64x64:d=1'));
  expect((await readAll(film)).equals(readFileSync(film))).toBe(true);
  free = hangFolder(nas!);
  skip(!free, 'needs root, to make a drive that hangs');

  const heard = vi.fn();
  watchDrives(heard);
  const watched = waitForDrive('part', [film, 0, 8]).catch(() => 'the drive was taken out');
  // Far more than Node has threads for files.
  const asked = Promise.allSettled(Array.from({ length: 40 }, (_, i) => askDrive('state', join(nas!, `${i}.mp4`))));
  expect(await askDrive('state', here)).toMatchObject({ size: expect.any(Number) });
  const ends = await asked;
  expect(ends.every((end) => end.status === 'rejected' && end.reason.message === NO_ANSWER)).toBe(true);
  expect(heard).toHaveBeenCalledOnce();
  // Once it is known, nobody waits.
  await expect(askDrive('exists', film)).rejects.toThrow(NO_ANSWER);
  expect(await askDrive('exists', join(desk!, 'here.mp4'))).toBe(true);

  free!();
  free = null;
  await expect.poll(() => heard).toHaveBeenCalledTimes(2);
  expect(await askDrive('exists', film)).toBe(true);
  await watched;
});
