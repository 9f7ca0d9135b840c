import { expect, test } from 'vitest';
import { curveOf, DEFAULT_TEXT_PATH, pathShift, type TextPath } from './textPath.ts';

const path = (look: Partial<TextPath>): TextPath => ({ ...DEFAULT_TEXT_PATH, ...look });
const curve = (look: Partial<TextPath>, length = 600) => curveOf(path(look), length, 60);

test('an arc lies flat, or bends up to half a circle to either side', () => {
  const half = 600 / Math.PI;
  const cases = [
    [{ bend: 0.01 }, { x: -300, y: 0, a: 0 }],
    [{ bend: 1 }, { x: -half, y: half, a: -Math.PI / 2 }],
    [{ bend: -1 }, { x: -half, y: -half, a: Math.PI / 2 }],
    [
      { bend: 7, flip: true },
      { x: -half, y: -half, a: Math.PI / 2 },
    ],
  ] as const;
  for (const [look, { x, y, a }] of cases) {
    expect(curve(look).at(0)).toEqual({ x: expect.closeTo(x), y: expect.closeTo(y), a: expect.closeTo(a) });
    expect(curve(look).at(300)).toEqual({ x: expect.closeTo(0), y: expect.closeTo(0), a: expect.closeTo(0) });
  }
});

test('the words take a share of a circle that has room for their height, with their middle at its top', () => {
  expect(curve({ shape: 'circle', bend: 0 }).length).toBeCloseTo(600 / 0.35);
  expect(curve({ shape: 'circle', bend: 1 }).length).toBeCloseTo(600);
  const small = curve({ shape: 'circle', bend: 1 }, 50);
  expect(small.at(25)).toEqual({ x: expect.closeTo(0), y: expect.closeTo(-60), a: expect.closeTo(0) });
  const inside = curve({ shape: 'circle', bend: 1, flip: true }, 50);
  expect(inside.at(25)).toEqual({ x: expect.closeTo(0), y: expect.closeTo(-60), a: expect.closeTo(-Math.PI) });
});

test('a wave is measured along its line, and its direction is that of the line', () => {
  const wave = curve({ shape: 'wave', bend: 1 });
  for (const s of [1, 140, 300, 599]) {
    const [from, at, to] = [wave.at(s - 1), wave.at(s), wave.at(s + 1)];
    expect(Math.hypot(to.x - from.x, to.y - from.y)).toBeCloseTo(2, 1);
    expect(Math.atan2(to.y - from.y, to.x - from.x)).toBeCloseTo(at.a, 1);
  }
  expect(wave.at(300)).toMatchObject({ x: expect.closeTo(0), y: expect.closeTo(0) });
});

test('words come in, leave and go round at their speed, and the other way when they are read from the right', () => {
  const open = { length: 300, closed: false };
  const round = { length: 1000, closed: true };
  const cases = [
    [{ motion: 'in' }, open, 0, -315],
    [{ motion: 'in' }, open, 0.9, 0],
    [{ motion: 'in', speed: 2 }, open, 0.45, 0],
    [{ motion: 'in' }, round, 0, -1000],
    [{ motion: 'inOut' }, open, 4.1, 0],
    [{ motion: 'inOut' }, open, 5, 315],
    [{ motion: 'none' }, open, 0, 0],
    [{ motion: 'loop' }, open, 1, 120 - 315],
    [{ motion: 'loop' }, open, 5.25 + 1, 120 - 315],
    [{ motion: 'loop' }, round, 10, 200],
  ] as const;
  for (const [look, on, local, shift] of cases) {
    expect(pathShift(path(look), 300, on, local, 5, false), JSON.stringify([look, local])).toBeCloseTo(shift);
    expect(pathShift(path(look), 300, on, local, 5, true)).toBeCloseTo(-shift);
  }
});
