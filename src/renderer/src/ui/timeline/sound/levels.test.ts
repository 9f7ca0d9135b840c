import { expect, it } from 'vitest';
import { moveNeedle, NEEDLE_AT_REST, scaleShare } from './levels.ts';

it('a peak stands for a second and a half, while the level falls', () => {
  let needle = moveNeedle(NEEDLE_AT_REST, 0.8, 0.9, 100);
  needle = moveNeedle(needle, 0.1, 0.9, 1600);
  expect(needle).toEqual({ shown: 0.8 * 0.9, held: 0.8, heldAt: 100 });
  expect(moveNeedle(needle, 0.1, 0.9, 1601)).toMatchObject({ held: 0.1, heldAt: 1601 });
  expect(moveNeedle(needle, 0.9, 0.9, 1000)).toEqual({ shown: 0.9, held: 0.9, heldAt: 1000 });
});

it.each([
  [0, 0],
  [0.001, 0],
  [0.5, 0.9],
  [1, 1],
])('a level of %f stands at %f of the scale', (level, share) => {
  expect(scaleShare(level)).toBeCloseTo(share, 2);
});
