import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { setFolders } from './folders.ts';
import { recordingDrop, recordingFinish, recordingPart, recordingStart } from './recordings.ts';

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

test('a disk that refuses the file says so, at the beginning or at the end', async () => {
  writeFileSync(join(data, 'recordings', 'p_2'), '');
  await expect(recordingStart('p_2', 'Voice 1.wav')).rejects.toThrow('“Voice 1.wav” could not be written');
  const path = await recordingStart('p_3', 'Voice 1.wav');
  await recordingPart(path, 0, bytes('x'));
  rmSync(join(data, 'recordings', 'p_3'), { recursive: true });
  await expect(recordingFinish(path)).rejects.toThrow('“Voice 1.wav” could not be written');
});
