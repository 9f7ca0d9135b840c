import { expect, test } from 'vitest';
import { safeArea } from './safeAreas.ts';

test('a guide shows what its app covers, and what it leaves', () => {
  const { safe, covered, buttons } = safeArea('reels', { width: 1000, height: 1000 });
  const rounded = (rect: object) => Object.values(rect).map(Math.round);
  // From 6 % across, 14 % down; 76 % wide, 51 % high.
  expect(rounded(safe)).toEqual([60, 140, 760, 510]);
  expect(covered.map(rounded)).toEqual([
    [0, 0, 1000, 140],
    [0, 650, 1000, 350],
    // The lowest buttons stand on the bottom band, which is dark already.
    [820, 500, 180, 150],
  ]);
  expect(buttons.map(({ y }) => Math.round(y))).toEqual([536, 608, 680, 752, 824]);
});
