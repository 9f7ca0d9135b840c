import { expect, test } from 'vitest';
import { LruCache } from './LruCache.ts';

test('releases the value that was not used for the longest time, and values that are replaced', () => {
  const released: string[] = [];
  const store = new LruCache<string>(2, (value) => released.push(value));
  store.set('a', 'a1');
  store.set('b', 'b1');
  store.get('a');
  store.set('c', 'c1');
  expect(released).toEqual(['b1']);
  store.set('a', 'a2');
  expect(released).toEqual(['b1', 'a1']);
  expect([store.get('a'), store.get('b'), store.get('c')]).toEqual(['a2', undefined, 'c1']);
});
