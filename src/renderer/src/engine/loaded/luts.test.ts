import '#window/state/testing.ts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { LutData } from '#shared/color/lut.ts';
import { host } from '#window/state/testing.ts';
import {
  fileLutId,
  forgetLut,
  getLut,
  isNoLut,
  loadLut,
  lutFailed,
  onLutsChanged,
  pinLuts,
  readChangedLuts,
  retryFailedLuts,
} from './luts.ts';
import { type LutOrder, makeLutTable } from './lutWorker.ts';

/**
 * A table of size 2 needs 2 × 2 × 2 = 8 rows.
 */
const CUBE = ['LUT_3D_SIZE 2', ...Array(8).fill('0 0 0')].join('\n');

/** The files on disk, by path. */
const disk = new Map<string, string>();
const read = vi.fn(async (address: string) => {
  const text = disk.get(decodeURIComponent(new URL(address).pathname));
  return new Response(text, { status: text === undefined ? 404 : 200 });
});

/** Replaces the worker, and makes the tables in the test's own thread. */
class OwnThread {
  onmessage = (_: { data: LutData | null }) => {};
  async postMessage(order: LutOrder) {
    // The answer must come later: `makeLutInWorker` posts the order before it adds its resolver to
    // the queue. An immediate answer would find the queue empty, and the promise would never
    // resolve.
    await null;
    this.onmessage({ data: makeLutTable(order) });
  }
}

beforeEach(() => {
  vi.stubGlobal('fetch', read);
  vi.stubGlobal('Worker', OwnThread);
  read.mockClear();
  disk.clear();
});
afterEach(() => vi.unstubAllGlobals());

test('reads a file once for everybody, and calls back when it has loaded', async () => {
  disk.set('/a b.cube', CUBE);
  const id = fileLutId('/a b.cube');
  const changed = vi.fn();
  const end = onLutsChanged(changed);
  expect(getLut(id)).toBeNull();
  const [one, other] = await Promise.all([loadLut(id), loadLut(id)]);
  expect(one?.size).toBe(2);
  expect(other).toBe(one);
  expect(getLut(id)).toBe(one);
  expect([read.mock.calls.length, changed.mock.calls.length]).toEqual([1, 1]);
  forgetLut(id);
  // `getLut` starts a new load here, but that can't finish before the count is read. The second
  // call back therefore comes from `forgetLut`.
  expect([getLut(id), changed.mock.calls.length]).toEqual([null, 2]);
  end();
});

test('reads a file again only when it was changed', async ({ onTestFinished }) => {
  let modified = 1;
  host.fileStates = async (paths) => paths.map(() => ({ size: 1, modified }));
  // Runs even if an expectation fails, so that later tests don't get these file times.
  onTestFinished(() => {
    delete host.fileStates;
  });
  disk.set('/look.cube', CUBE);
  const id = fileLutId('/look.cube');
  const first = await loadLut(id);
  disk.set('/look.cube', CUBE.replaceAll('0 0 0', '1 1 1'));
  // The text differs, but the time is still 1, as it was when the file was read, so the file is
  // skipped.
  await readChangedLuts();
  expect(getLut(id)).toBe(first);

  modified = 2;
  await readChangedLuts();
  expect(getLut(id)?.data[0]).toBe(1);
  // While a file is being written or is missing, its old table stays.
  disk.set('/look.cube', 'LUT_3D');
  modified = 3;
  await readChangedLuts();
  expect(getLut(id)?.data[0]).toBe(1);
});

test('tries a missing file again only when it can be back', async () => {
  const id = fileLutId('/missing.cube');
  getLut(id);
  await loadLut(id);
  // Null is stored by now, so drawing doesn't read the file a second time. `loadLut` below does,
  // since it takes only a table as a finished result.
  getLut(id);
  expect([lutFailed(id), isNoLut(id), read.mock.calls.length]).toEqual([true, false, 1]);
  disk.set('/missing.cube', 'a letter');
  await loadLut(id);
  expect([lutFailed(id), isNoLut(id)]).toEqual([true, true]);
  disk.set('/missing.cube', CUBE);
  // Removes the stored null. Without this, `getLut` would return null and never start a load.
  retryFailedLuts();
  expect(getLut(id)).toBeNull();
  expect((await loadLut(id))?.size).toBe(2);
  expect(isNoLut(id)).toBe(false);
});

test('reads the copy of a missing file', async () => {
  disk.set('/copies/1.cube', CUBE);
  host.cachedLut = async (path) => (path === '/gone.cube' ? '/copies/1.cube' : null);
  expect((await loadLut(fileLutId('/gone.cube')))?.size).toBe(2);
  delete host.cachedLut;
});

test('releases the tables that were not used for the longest time, except those of the project', async () => {
  const ids = Array.from({ length: 74 }, (_, i) => fileLutId(`/many/${i}.cube`));
  for (const i of ids.keys()) disk.set(`/many/${i}.cube`, CUBE);
  pinLuts([ids[0]!]);
  for (const id of ids.slice(0, 72)) await loadLut(id);
  // Moves this table to the end of the order. With 72 tables in memory, the next two loads each
  // release one: 0 is pinned and 1 was just used, so 2 and 3 go.
  getLut(ids[1]!);
  for (const id of ids.slice(72)) await loadLut(id);
  read.mockClear();
  await Promise.all([ids[0]!, ids[1]!, ids[73]!].map(loadLut));
  expect(read).not.toHaveBeenCalled();
  await loadLut(ids[2]!);
  expect(read).toHaveBeenCalledOnce();
});
