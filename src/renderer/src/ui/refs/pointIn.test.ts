/*
 * Checks `pointIn` with a box of 400 × 100 at (50, 20): a picture 200 wide keeps its size and
 * spans x from 150 to 350, so 300 gives 0.75.
 */
import { expect, test } from 'vitest';
import { pointIn } from './pointIn.ts';

test('a press is found in a picture that has bars beside it, and not on the bars', () => {
  const shown = (naturalWidth: number) => ({
    naturalWidth,
    naturalHeight: 100,
    getBoundingClientRect: () => ({ left: 50, top: 20, width: 400, height: 100 }) as DOMRect,
  });
  expect(pointIn(shown(200), 150, 20)).toEqual({ u: 0, v: 0 });
  expect(pointIn(shown(200), 300, 95)).toEqual({ u: 0.75, v: 0.75 });
  expect(pointIn(shown(200), 149, 60)).toBeNull();
  // A width of 0 leads to 0 / 0, and NaN fails the range checks.
  expect(pointIn(shown(0), 250, 60)).toBeNull();
});
