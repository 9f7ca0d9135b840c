import { expect, test } from 'vitest';
import { DEFAULT_BRUSH, DEFAULT_DRAWING, type Drawing, drawClock, drawTime, strokeTimes } from './drawing.ts';

const drawing = (patch: Partial<Drawing>, ...lengths: number[]): Drawing => ({
  ...DEFAULT_DRAWING,
  strokes: lengths.map((t) => ({
    ...DEFAULT_BRUSH,
    points: [
      [0, 0, 0, 0.5],
      [1, 1, t, 0.5],
    ],
  })),
  ...patch,
});

test('strokes are drawn one after the other, at the pace of the hand', () => {
  const two = drawing({}, 1, 0.5);
  expect(strokeTimes(two)).toEqual([
    { start: 0, end: 1 },
    { start: 1.12, end: expect.closeTo(1.62) },
  ]);
  expect(drawTime({ ...two, speed: 2 })).toBeCloseTo(0.81);
  expect(drawTime({ ...two, speed: -1 })).toBeCloseTo(1.62 / 0.05);
  expect(drawTime(DEFAULT_DRAWING)).toBe(0);
});

const everything = Number.POSITIVE_INFINITY;
test.each<[string, Partial<Drawing>, number, number, number]>([
  ['draws at its speed', { speed: 2 }, 1, 2, 1],
  ['shows everything', { start: 'show' }, 0, everything, 1],
  ['stays to the end', {}, 4.9, 4.9, 1],
  ['is not fading yet', { end: 'fade' }, 4.4, 4.4, 1],
  ['fades', { end: 'fade' }, 4.7, 4.7, 0.5],
  ['is gone', { end: 'fade' }, 5, 5, 0],
  ['undraws', { end: 'undraw' }, 4.7, 1, 1],
  ['undraws what was shown at once', { end: 'undraw', start: 'show' }, 5, 0, 1],
])('a drawing of two seconds in a clip of five %s', (_, patch, local, clock, alpha) => {
  const now = drawClock(drawing(patch, 2), local, 5);
  expect(now.clock).toBeCloseTo(clock);
  expect(now.alpha).toBeCloseTo(alpha);
});
