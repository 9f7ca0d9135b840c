/*
 * Tests that simultaneous calls for one file share a measurement, and that a null result doesn't
 * stop a later call from trying again. The host first returns null, then rejects, then succeeds.
 */
import '#window/state/testing.ts';
import { afterEach, expect, test, vi } from 'vitest';
import { asset, host } from '#window/state/testing.ts';
import { loadLevels } from './levels.ts';

afterEach(() => vi.unstubAllGlobals());

test('measures a file once for everybody, and again only if that failed', async () => {
  vi.stubGlobal('fetch', async () => new Response(Int8Array.of(-100, -3, 0)));
  const levels = { path: '/cache/levels', perSecond: 100 };
  const makeLevels = vi
    .fn()
    .mockResolvedValueOnce(null)
    .mockRejectedValueOnce(new Error('busy'))
    .mockResolvedValue(levels);
  host.makeLevels = makeLevels;
  const film = asset({ id: 'film' });
  expect(await Promise.all([loadLevels(film), loadLevels(film)])).toEqual([null, null]);
  expect(await loadLevels(film)).toBeNull();
  // A missing file must not reach the host, or this call would use up the successful answer.
  expect(await loadLevels({ ...film, missing: true })).toBeNull();
  const [one, other] = await Promise.all([loadLevels(film), loadLevels({ ...film })]);
  expect(one).toEqual({ data: Int8Array.of(-100, -3, 0), perSecond: 100 });
  expect(other).toBe(one);
  // One call for the first pair, one that was rejected, and one for the last pair.
  expect(makeLevels).toHaveBeenCalledTimes(3);
});
