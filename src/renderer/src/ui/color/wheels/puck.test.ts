/*
 * Checks `dragPuck` from the centre: its two paces, its upward y and its limit.
 */
import { expect, test } from 'vitest';
import { dragPuck, WHEEL } from './puck.ts';

const CENTRE = { x: 0, y: 0 };

test('a puck goes slower than the pointer, slower still with Shift, and never off its disc', () => {
  expect(dragPuck(CENTRE, WHEEL / 2, 0, false)).toEqual({ x: 0.6, y: 0 });
  expect(dragPuck(CENTRE, 0, -WHEEL / 2, true)).toEqual({ x: 0, y: 0.15 });
  // About 3.46 each way before it is scaled back to length 1.
  const rim = dragPuck(CENTRE, 300, 300, false);
  expect(rim.x).toBeCloseTo(Math.SQRT1_2);
  expect(rim.y).toBeCloseTo(-Math.SQRT1_2);
});
