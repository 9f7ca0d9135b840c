/*
 * Samples the state of default pieces at chosen moments and compares single fields of it. The
 * moments lie just before and after a change, so a shift in the timing formulas shows up as a
 * wrong value. Entry and exit, backgrounds, paced events and reading direction are covered.
 */
import { expect, test } from 'vitest';
import type { UiPiece } from '../layers/piece.ts';
import { uiSpec } from './kinds.ts';
import { uiState } from './state.ts';
import { defaultUiPiece } from './words.ts';

const at = (kind: UiPiece['kind'], local: number, duration = 3, look: Partial<UiPiece> = {}) =>
  uiState({ ...defaultUiPiece(kind, 'en'), ...look }, local, duration);

test('a piece is gone at both ends of its clip and whole in between', () => {
  expect([0, 1.5, 3].map((t) => at('comment', t).alpha)).toEqual([0, 1, 0]);
  expect(at('comment', 1.5)).toMatchObject({ shown: 1, dy: 0, scale: 1 });
  // It comes from above, and no farther than its layer reaches.
  expect(at('notify', 0.01).dy).toBeLessThan(-0.25);
  // At time 0 the whole drop is still ahead, which for this kind is the room its layer leaves
  // above the card.
  expect(at('notify', 0).dy).toBeCloseTo((1 - uiSpec('notify').my) / 2);
  expect(at('comment', 0.01).dy).toBeGreaterThan(0.2);
  expect(at('comment', 0, 0).alpha).toBe(0);
});

// Frame times may miss the clip's ends by rounding noise, which is tolerated up to a millionth of
// a second; 0.01 s is truly outside.
test('a background fills every frame of its clip, however its times were rounded', () => {
  expect([-3e-17, 0, 3, 3 + 4e-16].map((t) => at('bg', t).alpha)).toEqual([1, 1, 1, 1]);
  expect([-0.01, 3.01].map((t) => at('bg', t).alpha)).toEqual([0, 0]);
});

test('things happen at their time, which the pace moves', () => {
  expect([1.13, 1.15].map((t) => at('like', t).value)).toEqual([1204, 1205]);
  expect(at('follow', 0, 3, { speed: 2 }).tapAt).toBeCloseTo(1.14);
  // The dots begin at 0.45 + 0.25 × 3 = 1.2 and the reply comes 0.7 later, at 1.9. At speed 2 the
  // paced length is 6, so they move to 1.95 / 2 = 0.975 and 2.65 / 2 = 1.325.
  expect([1.19, 1.21, 1.89, 1.91].map((t) => at('chat', t).chat)).toEqual([0, 1, 1, 2]);
  expect([0.96, 0.98, 1.33].map((t) => at('chat', t, 3, { speed: 2 }).chat)).toEqual([0, 1, 2]);
  expect([0.4, 0.49, 1.7].map((t) => at('search', t).typed)).toEqual([0, 1, 18]);
  expect([0.2, 2].map((t) => at('progress', t).value)).toEqual([0, 78]);
});

test('a piece reads from the right when any of its words do', () => {
  expect(at('chart', 1).rtl).toBe(false);
  expect(at('chart', 1, 3, { items: 'Jan: 3\nمارس: 5' }).rtl).toBe(true);
});
