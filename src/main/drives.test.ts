import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { NO_ANSWER } from '#shared/media.ts';
import { ask, readAll, waitFor, watchDrives } from './drives.ts';
import { folder, hang, make, source } from './media/testMedia.ts';

let free: (() => void) | null = null;
afterEach(() => free?.());

test('a drive that hangs is given up, and holds neither other drives nor what waits for it', async ({ skip }) => {
  const [nas, desk] = ['nas', 'desk'].map((name) => join(folder, name));
  mkdirSync(nas!);
  const film = make('nas/film.mp4', ...source('color=red:s=64x64:d=1'));
  const here = make('desk/here.mp4', ...source('color=red:s=64x64:d=1'));
  expect((await readAll(film)).equals(readFileSync(film))).toBe(true);
  free = hang(nas!);
  skip(!free, 'needs root, to make a drive that hangs');

  const heard = vi.fn();
  watchDrives(heard);
  const watched = waitFor('part', [film, 0, 8]).catch(() => 'the drive was taken out');
  // Far more than Node has threads for files.
  const asked = Promise.allSettled(Array.from({ length: 40 }, (_, i) => ask('state', join(nas!, `${i}.mp4`))));
  expect(await ask('state', here)).toMatchObject({ size: expect.any(Number) });
  const ends = await asked;
  expect(ends.every((end) => end.status === 'rejected' && end.reason.message === NO_ANSWER)).toBe(true);
  expect(heard).toHaveBeenCalledOnce();
  // Once it is known, nobody waits.
  await expect(ask('exists', film)).rejects.toThrow(NO_ANSWER);
  expect(await ask('exists', join(desk!, 'here.mp4'))).toBe(true);

  free!();
  free = null;
  await vi.waitFor(() => expect(heard).toHaveBeenCalledTimes(2));
  expect(await ask('exists', film)).toBe(true);
  await watched;
});
