/*
 * Tests how motion tracks are read, checked and shared, with a stubbed `fetch` that serves JSON
 * from a map. Loaded tracks are never released, so each test uses its own path.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { getTrack, loadTrack, onTracksChanged } from './tracks.ts';

/** The files on disk, by path. */
const disk = new Map<string, unknown>();
const read = vi.fn(async (address: string) => {
  const file = disk.get(decodeURIComponent(new URL(address).pathname));
  return new Response(JSON.stringify(file), { status: file === undefined ? 404 : 200 });
});

beforeEach(() => {
  vi.stubGlobal('fetch', read);
  read.mockClear();
  disk.clear();
});
afterEach(() => vi.unstubAllGlobals());

const ROWS = [
  [0, 0.5, 0.5, 0.1, 0.2, 1],
  [0.5, 0.6, 0.5, 0.1, 0.2, 1],
];

test('reads a track once for everybody, and calls back when it has loaded', async () => {
  disk.set('/مسار a.json', { start: 0, end: 1, samples: ROWS });
  const changed = vi.fn();
  const end = onTracksChanged(changed);
  // The first call starts the load and the second joins it. The path has a space and Arabic
  // letters, so it must also survive being encoded in an address.
  expect([getTrack('/مسار a.json'), getTrack('/مسار a.json')]).toEqual([null, null]);
  const track = await loadTrack('/مسار a.json');
  expect(track).toEqual({ start: 0, end: 1, samples: ROWS });
  expect(getTrack('/مسار a.json')).toBe(track);
  expect([read.mock.calls.length, changed.mock.calls.length]).toEqual([1, 1]);
  end();
});

test('leaves out invalid rows', async () => {
  // In order: no array, a value that isn't a number, too few values, a string, and a complete row
  // whose time 0 doesn't rise above that of the row before. The file gives no start or end, so
  // they come from the remaining rows, 0 and 0.5.
  const bad = [null, [0.1, null, 0.5, 0.1, 0.2, 1], [0.2, 0.5], 'row', [0, 0.9, 0.9, 0.1, 0.2, 1]];
  disk.set('/damaged.json', { samples: [ROWS[0], ...bad, ROWS[1]] });
  expect(await loadTrack('/damaged.json')).toEqual({ start: 0, end: 0.5, samples: ROWS });
});

test('a frame tries a file without a track only once, an action tries again', async () => {
  disk.set('/empty.json', { start: 0, end: 1, samples: [] });
  getTrack('/empty.json');
  expect(await loadTrack('/empty.json')).toBeNull();
  // Null is stored now, so this call must not read the file again.
  getTrack('/empty.json');
  expect(read).toHaveBeenCalledOnce();
  disk.set('/empty.json', { start: 0, end: 1, samples: ROWS });
  expect((await loadTrack('/empty.json'))?.samples).toEqual(ROWS);
});
