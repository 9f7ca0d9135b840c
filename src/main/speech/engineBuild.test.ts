import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { mediaFolder } from '../media/testMedia.ts';
import { engineBuild } from './engineBuild.ts';

const path = join(mediaFolder, 'report.json');
const uptime = vi.spyOn(process, 'uptime');

/** What the editor says of a report, `seconds` after its start. */
function readAfter(seconds: number, report: object | '' | null) {
  uptime.mockReturnValue(seconds);
  if (report === null) rmSync(path, { force: true });
  else writeFileSync(path, report && JSON.stringify(report));
  return engineBuild();
}

test('a builder that runs is believed, and what an earlier one left only until the next has begun', async () => {
  expect(await readAfter(99, null)).toEqual({ problem: 'failed' });
  vi.stubEnv('ZAVEREL_SPEECH_REPORT', path);
  const running = { progress: 0.4, builder: process.pid };
  const killed = { progress: 0.4, builder: 2 ** 30 };
  const failed = { problem: 'tools', tools: 'apt-get install cmake' };
  for (const seconds of [1, 99]) expect(await readAfter(seconds, running)).toEqual({ progress: 0.4 });
  for (const left of [null, '', killed, failed] as const) expect(await readAfter(1, left)).toEqual({ progress: 0 });
  expect(await readAfter(99, null)).toEqual({ problem: 'failed' });
  expect(await readAfter(99, killed)).toEqual({ problem: 'failed' });
  expect(await readAfter(99, failed)).toEqual(failed);
  // There was no room even for the report.
  expect(await readAfter(99, '')).toEqual({ problem: 'space' });
});
