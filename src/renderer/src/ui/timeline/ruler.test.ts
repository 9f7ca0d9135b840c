import { expect, it } from 'vitest';
import { rulerLabel, rulerStep } from './ruler.ts';

it.each([
  [80, 2, 1],
  [600, 1 / 6, 1 / 6],
  [4, 30, 6],
  [0.01, 3600, 720],
])('at %d pixels per second labels stand %d s apart and ticks %d s', (pps, major, minor) => {
  expect(rulerStep(pps)).toEqual([major, minor]);
});

it('labels count frames between seconds', () => {
  const labels = Array.from({ length: 7 }, (_, i) => rulerLabel(1 + i / 6, 1 / 6, 30));
  expect(labels).toEqual(['00:01', '5f', '10f', '15f', '20f', '25f', '00:02']);
  expect(rulerLabel(12.5, 0.5, 30)).toBe('15f');
  expect(rulerLabel(3600, 60, 30)).toBe('1:00:00');
});
