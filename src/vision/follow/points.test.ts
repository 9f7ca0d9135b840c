import { expect, it } from 'vitest';
import { applyMotion, commonMotion, followPoint, type Match } from './points.ts';
import { pyramidOf } from './pyramid.ts';
import { testPicture } from './testPicture.ts';

const SIZE = { width: 160, height: 120 };

/** The same ground, seen from a little to the side. */
const seenFrom = (dx: number, dy: number) =>
  pyramidOf(
    testPicture(SIZE, (x, y) => [x + dx, y + dy]),
    SIZE,
  );

it.each([
  [0.4, -0.3],
  [9.5, 6.25],
  [-17, 11],
])('finds a point again that went %d to the left and %d up, to a fraction of a pixel', (dx, dy) => {
  const found = followPoint(seenFrom(0, 0), seenFrom(dx, dy), [80, 60])!;
  expect(Math.hypot(found[0] - 80 + dx, found[1] - 60 + dy)).toBeLessThan(0.1);
});

it('finds no point on even ground', () => {
  const even = pyramidOf(new Uint8Array(SIZE.width * SIZE.height).fill(90), SIZE);
  expect(followPoint(even, even, [80, 60])).toBeNull();
});

it('is not led astray by the points that move by themselves', () => {
  const motion = { a: 1.02, b: 0.03, dx: 4, dy: -2 };
  const matches = Array.from({ length: 60 }, (_, i): Match => {
    const from = [(i % 10) * 16, Math.floor(i / 10) * 20] as const;
    return { from, to: i % 5 < 2 ? [from[0] + 9 + i, from[1] + 3] : applyMotion(motion, from) };
  });
  const found = commonMotion(matches, 0.4)!;
  expect(found.count).toBe(36);
  for (const part of ['a', 'b', 'dx', 'dy'] as const) expect(found.motion[part]).toBeCloseTo(motion[part], 6);
});
