import { expect, test, vi } from 'vitest';
import { projectWith } from '#window/state/testing.ts';
import type { LayerCache } from './kind.ts';
import { tidyCache } from './kinds.ts';

test('releases a canvas with its clip, or some seconds after it was last seen', () => {
  vi.useFakeTimers();
  const project = projectWith(['seen', 'left', 'never'].map((id, i) => ({ id, start: 4 * i, duration: 4 })));
  const cache: LayerCache = new Map(['seen', 'left', 'left:icon', 'never', 'gone'].map((key) => [key, {}]));
  tidyCache(cache, project, new Set(['seen', 'left']));
  expect([...cache.keys()]).toEqual(['seen', 'left', 'left:icon', 'never']);
  vi.advanceTimersByTime(3000);
  tidyCache(cache, project, new Set(['seen']));
  expect(cache.has('left')).toBe(true);
  vi.advanceTimersByTime(3000);
  tidyCache(cache, project, new Set(['seen']));
  expect([...cache.keys()]).toEqual(['seen', 'left:icon', 'never']);
  vi.useRealTimers();
});
