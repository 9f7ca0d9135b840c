/*
 * Checks that hashes and seeded numbers keep fixed values, on which the shape of a stroke depends.
 */
import { expect, test } from 'vitest';
import { hash, seeded, seedOfClip } from './pen.ts';

test('strokes are the same on every computer', () => {
  expect([hash(''), hash('a'), hash('foobar')]).toEqual([0x811c9dc5, 0xe40c292c, 0xbf9cf968]);
  const random = seeded(1);
  expect([random(), random()]).toEqual([0.70369, 0.34689]);
  // Seed 0 is replaced by 1, because the shifts and XORs would turn 0 into 0 forever.
  expect(seeded(0)()).toBe(seeded(1)());
  expect(seedOfClip({ id: 'nest~title' })).toBe(seedOfClip({ id: 'title' }));
});
