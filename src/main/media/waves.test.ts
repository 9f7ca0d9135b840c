import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { Asset } from '#shared/project.ts';
import { WAVE_BANDS } from '#shared/sound/bands.ts';
import { lavfiInput, makeMedia, mediaFolder } from './testMedia.ts';

const { makeWave } = await import('./waves.ts');

const SOUND: Asset = {
  ...{ id: 'id', path: '', name: '', kind: 'audio', codec: '', size: 0, duration: 3 },
  ...{ width: 0, height: 0, fps: 0, hasVideo: false, hasAudio: true },
};

test('a file is measured over all its length; one that can’t be read has no wave', async () => {
  const path = makeMedia('song.wav', ...lavfiInput("aevalsrc='if(lt(t,2),0,sin(2*PI*200*t))|0':s=48000:d=3"));
  const bands = readFileSync((await makeWave({ ...SOUND, path }))!);
  expect(bands).toHaveLength(90 * WAVE_BANDS);
  const loudest = [30, 75].map((frame) => Math.max(...bands.subarray(frame * WAVE_BANDS, (frame + 1) * WAVE_BANDS)));
  expect(loudest).toEqual([0, expect.closeTo(255, -1)]);

  const broken = join(mediaFolder, 'broken.wav');
  writeFileSync(broken, 'no song');
  expect(await makeWave({ ...SOUND, path: broken })).toBeNull();
  expect(await makeWave({ ...SOUND, path, hasAudio: false })).toBeNull();
});
