/*
 * Runs the recording functions on a real temporary folder, without Electron, from reserving a name
 * through writing parts at their offsets to finishing or dropping. The tests share that folder, so
 * each uses a project id of its own to keep its files apart.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { WAV_HEADER_SIZE, wavHeader } from '#shared/sound/wav.ts';
import { setFolders } from './folders.ts';
import { recordingDrop, recordingFinish, recordingPart, recordingStart, unsavedRecordings } from './recordings.ts';

const data = mkdtempSync(join(tmpdir(), 'qirvane-'));
beforeAll(() => setFolders({ data, resources: data }));
afterAll(() => rmSync(data, { recursive: true, force: true }));

const bytes = (text: string) => new TextEncoder().encode(text);
const folder = join(data, 'recordings', 'p_1');

test('a recording has its name from its beginning, and its file once it is whole', async () => {
  const paths = await Promise.all([1, 2, 3].map(() => recordingStart('p_1', 'Voice 1.wav')));
  expect(paths).toEqual(['Voice 1.wav', 'Voice 1 (2).wav', 'Voice 1 (3).wav'].map((name) => join(folder, name)));
  const [kept, dropped, left] = paths as [string, string, string];
  // Nothing waits for the parts: the window may be gone before they are written.
  recordingPart(kept, 4, bytes('sound'));
  // The offset decides where bytes go, not the order of arrival: “head” fills 0 to 3, before the
  // “sound” already sent for 4.
  recordingPart(kept, 0, bytes('head'));
  const whole = recordingFinish(kept);
  expect(readdirSync(folder)).not.toContain('Voice 1.wav');
  await whole;
  await recordingDrop(dropped);
  expect(readFileSync(kept, 'utf8')).toBe('headsound');
  expect(await recordingStart('p_1', 'Voice 1.wav')).toBe(dropped);
  await Promise.all([dropped, left].map(recordingDrop));
  expect(readdirSync(folder)).toEqual(['Voice 1.wav']);
});

test('what a killed program has left of recordings is found, and gets its name', async () => {
  const [path, begun] = [await recordingStart('p_2', 'Voice 1.wav'), await recordingStart('p_2', 'Voice 2.wav')];
  await recordingPart(path, WAV_HEADER_SIZE, new Uint8Array(200));
  await recordingPart(path, 0, wavHeader(50, 1, 100));
  vi.resetModules();
  const next = await import('./recordings.ts');
  // The reset also gave the new modules a `folders.ts` without folders, so they are set again
  // before the first call that needs them.
  (await import('./folders.ts')).setFolders({ data, resources: data });
  // The 200 bytes are 100 samples of two bytes, which last 1 second at 100 a second, although the
  // header was made with 50. `begun` got no sound, so it isn't listed.
  expect(await next.recordingsLeft('p_2')).toEqual([{ path, size: WAV_HEADER_SIZE + 200, duration: 1 }]);
  await next.recordingFinish(path);
  expect(await next.recordingsLeft('p_2')).toEqual([]);
  expect(readdirSync(dirname(begun))).toEqual(['Voice 1.wav']);
});

test('what the disk refuses of a recording stays here until it is taken', async () => {
  const path = await recordingStart('p_3', 'Voice 1.wav');
  await recordingPart(path, 0, bytes('before'));
  // A folder can't be written to.
  const part = `${path}.part`;
  rmSync(part);
  mkdirSync(part);
  await expect(recordingPart(path, 6, bytes(' lost'))).rejects.toThrow();
  await recordingPart(path, 0, bytes('sent anew'));
  await expect(recordingFinish(path)).rejects.toThrow('“Voice 1.wav” could not be written');
  await recordingPart(path, 5, bytes('again'));
  // “again” replaces what follows the first 5 bytes of “sent anew”. The result has 10 bytes, so
  // nothing of the rejected “ lost”, meant for 6 to 10, is in it.
  expect(unsavedRecordings()).toMatchObject([{ path, content: Buffer.from('sent again') }]);
  rmdirSync(part);
  await recordingFinish(path);
  expect(readFileSync(path, 'utf8')).toBe('sent again');
  expect(unsavedRecordings()).toEqual([]);
});
