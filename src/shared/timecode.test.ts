import { expect, it } from 'vitest';
import { clock, timecode } from './timecode.ts';

it.each([
  [0, 30, '00:00:00:00'],
  [59.999, 30, '00:01:00:00'],
  [0.5, 25, '00:00:00:13'],
  [-1, 30, '00:00:00:00'],
  [360_000, 30, '100:00:00:00'],
])('timecode of %d s at %d fps', (t, fps, text) => {
  expect(timecode(t, fps)).toBe(text);
});

it.each([
  [59.5, '01:00'],
  [3599.4, '59:59'],
  [3599.5, '1:00:00'],
  [-3, '00:00'],
  [36_000, '10:00:00'],
])('clock of %d s', (t, text) => {
  expect(clock(t)).toBe(text);
});
