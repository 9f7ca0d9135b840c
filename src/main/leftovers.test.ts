import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';

const data = mkdtempSync(join(tmpdir(), 'qirvane-'));
afterAll(() => rmSync(data, { recursive: true, force: true }));

async function start(): Promise<typeof import('./leftovers.ts')> {
  vi.resetModules();
  const { setFolders } = await import('./folders.ts');
  setFolders({ data, resources: data });
  return import('./leftovers.ts');
}

/** Writes the unfinished file of another program. Unless `writer` is given, that program has ended. */
function leave(folder: string, writer = spawnSync('true').pid): string {
  mkdirSync(join(data, folder), { recursive: true });
  writeFileSync(join(data, folder, `qirvane-unfinished-${writer}-1`), 'half');
  return join(data, folder);
}

test('a new start clears what a killed one was making, also on a disk that comes back later', async () => {
  const { noteExportFolder } = await start();
  leave('cache');
  const film = leave('films');
  writeFileSync(join(film, 'done.mp4'), 'whole');
  const running = leave('running', process.ppid);
  const disk = leave('disk');
  for (const folder of [film, running, disk, film]) await noteExportFolder(folder);

  renameSync(disk, `${disk} away`);
  await (await start()).clearLeftovers();
  expect([readdirSync(join(data, 'cache')), readdirSync(film)]).toEqual([[], ['done.mp4']]);
  expect(readdirSync(running)).toHaveLength(1);
  expect(JSON.parse(readFileSync(join(data, 'unfinished.json'), 'utf8'))).toEqual([running, disk]);

  renameSync(`${disk} away`, disk);
  await (await start()).clearLeftovers();
  expect(readdirSync(disk)).toEqual([]);
});
