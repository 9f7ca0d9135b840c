import { expect, test } from 'vitest';
import { DEFAULT_ICON, iconShineAt } from './icon.ts';

test('a streak of light crosses the icon every few seconds, and sooner at a higher speed', () => {
  const at = (local: number, look = {}) => iconShineAt({ ...DEFAULT_ICON, name: 'star', shine: 1, ...look }, local);
  expect([at(0.4), at(0.75), at(2.8)]).toEqual([-0.25, 0.5, -0.25].map((place) => expect.closeTo(place)));
  expect([at(-1), at(0.39), at(1.11), at(2.7), at(0.75, { shine: 0 })]).toEqual([null, null, null, null, null]);
  expect(at(0.375, { speed: 2 })).toBeCloseTo(0.5);
  expect(at(0.75, { speed: 0 })).toBeCloseTo(0.5);
});
