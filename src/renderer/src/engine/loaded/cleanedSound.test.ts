/*
 * Tests when the host is asked for a cleaned copy: once a clip's settings have rested, or at once
 * for an export. A mocked host and fake timers replace the work and the wait. The loader keeps its
 * results in the module between tests, so each test takes a file with a new path.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { type CleanSettings, DEFAULT_CLEAN, PLAIN_CLEAN } from '#shared/sound/clean.ts';
import { asset, host } from '#window/state/testing.ts';
import { cleanPath, cleanState, ensureClean, onCleanReady } from './cleanedSound.ts';

const file = asset({ id: 'file' });
const better = (enhance: number): CleanSettings => ({ ...DEFAULT_CLEAN.voice, enhance });

const makeClean = vi.fn<NonNullable<typeof host.makeClean>>();
host.makeClean = makeClean;

let count = 0;
/** A new file, for which nothing is cached. */
const another = () => ({ ...file, path: `/media/${++count}.mp4` });

beforeEach(() => {
  vi.useFakeTimers();
  makeClean.mockReset().mockImplementation(async (_, { enhance }) => `/cache/${enhance}.wav`);
});

test('requests a copy only when the settings stay the same, and plays the clip’s own sound until then', async () => {
  const talk = another();
  const ready = vi.fn();
  const end = onCleanReady(ready);
  for (let i = 1; i <= 10; i++) {
    expect(cleanPath(talk, better(i / 10), 'clip')).toBeNull();
    await vi.advanceTimersByTimeAsync(100);
  }
  expect(cleanState(talk, better(1), 'clip')).toBe('working');
  expect(makeClean).not.toHaveBeenCalled();
  // The last change came 100 ms before the loop ended, so 250 ms more complete the 350 ms of
  // `SETTLE_MS`. Asking for the state in between doesn't restart the timer, as the key is the
  // same.
  await vi.advanceTimersByTimeAsync(250);
  expect(makeClean).toHaveBeenCalledExactlyOnceWith(talk, better(1));
  expect(ready).toHaveBeenCalledOnce();
  expect([cleanPath(talk, better(1), 'clip'), cleanPath(talk, better(1), 'other')]).toEqual(
    Array(2).fill('/cache/1.wav'),
  );

  // The first call starts a timer for 0.5. The second must cancel it, because its copy is already
  // there or no cleaning is wanted.
  for (const settled of [better(1), PLAIN_CLEAN, undefined]) {
    cleanPath(talk, better(0.5), 'clip');
    cleanPath(talk, settled, 'clip');
    await vi.runAllTimersAsync();
  }
  expect(makeClean).toHaveBeenCalledOnce();
  end();
});

test('an export makes the copy at once, and tries again what failed before', async () => {
  const talk = another();
  makeClean.mockResolvedValueOnce(null);
  cleanPath(talk, better(1), 'clip');
  const [first, same] = [ensureClean(talk, better(1)), ensureClean(talk, better(1))];
  expect(await Promise.all([first, same])).toEqual([null, null]);
  // The timer that `cleanPath` started ends here, but it finds the stored null and leaves the host
  // alone.
  await vi.runAllTimersAsync();
  expect(cleanState(talk, better(1), 'clip')).toBe('failed');
  expect(makeClean).toHaveBeenCalledOnce();
  expect(await ensureClean(talk, better(1))).toBe('/cache/1.wav');
  expect(cleanState(talk, better(1), 'clip')).toBe('ready');
});
