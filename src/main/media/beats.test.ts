import { readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { Asset } from '#shared/project.ts';
import { lavfiInput, makeMedia, mediaFolder } from './testMedia.ts';

const { makeBeats } = await import('./beats.ts');

const SOUND: Asset = {
  ...{ id: 'id', path: '', name: '', kind: 'audio', codec: '', size: 0, duration: 15 },
  ...{ width: 0, height: 0, fps: 0, hasVideo: false, hasAudio: true },
};

test('a song’s beats are found once, and again when what was kept is damaged', async () => {
  const clicks = lavfiInput("aevalsrc='sin(400*PI*t)*exp(-30*mod(t,0.5))':s=44100:d=15");
  const song = { ...SOUND, path: makeMedia('song.mp3', ...clicks) };
  const beats = await makeBeats(song);
  expect(Math.abs(beats!.bpm - 120)).toBeLessThan(1);
  expect(Math.abs((beats!.times[9]! % 0.5) - 0.25)).toBeGreaterThan(0.22);
  const cache = join(mediaFolder, 'data', 'cache');
  const [kept = ''] = readdirSync(cache);
  writeFileSync(join(cache, kept), '{"bpm":');
  expect(await makeBeats(song)).toEqual(beats);
});

test('a file that can’t be read has none to tell of', async () => {
  const path = join(mediaFolder, 'broken.mp3');
  writeFileSync(path, 'no song');
  expect(await makeBeats({ ...SOUND, path })).toBeNull();
  expect(await makeBeats({ ...SOUND, hasAudio: false })).toBeNull();
});
