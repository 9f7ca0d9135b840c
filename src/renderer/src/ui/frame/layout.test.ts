import { expect, it } from 'vitest';
import { DEFAULT_LAYOUT, fitLayout } from './layout.ts';

it.each([
  [{}, 1480, 920, DEFAULT_LAYOUT],
  [{}, 900, 700, { bin: 302, inspector: 267, timeline: 330 }],
  [{}, 700, 400, { bin: 200, inspector: 230, timeline: 170 }],
  [{ timeline: 1000 }, 1480, 900, { timeline: 640 }],
])('%j in %d by %d', (layout, width, height, fitted) => {
  expect(fitLayout({ ...DEFAULT_LAYOUT, ...layout }, width, height)).toMatchObject(fitted);
});
