import { expect, test } from 'vitest';
import { CURVE_SAMPLES, curveTexture, sampleCurve } from './curves.ts';
import { type CurvePoint, defaultGrade } from './grade.ts';

const curve = (n: number, ...points: CurvePoint[]) => [...sampleCurve(points, n)];
const near = (...values: number[]) => values.map((value) => expect.closeTo(value));

test('a curve goes through its points, in whatever order they come', () => {
  expect(curve(5, [0, 0], [1, 1])).toEqual(near(0, 0.25, 0.5, 0.75, 1));
  expect(curve(3)).toEqual(near(0, 0.5, 1));
  expect(curve(3, [1, 1], [0.5, 0.8], [0, 0.1])).toEqual(near(0.1, 0.8, 1));
  expect(curve(5, [0.25, 0.2], [0.75, 0.6])).toEqual(near(0.2, 0.2, 0.4, 0.6, 0.6));
});

test('it never leaves 0 to 1, stays flat between equal points, and never swings past a point', () => {
  expect(curve(3, [0, -0.5], [1, 1.5])).toEqual(near(0, 0.5, 1));
  const line = curve(101, [0, 0], [0.2, 0.7], [0.4, 0.7], [0.5, 0.72], [1, 1]);
  expect(new Set(line.slice(20, 41)).size).toBe(1);
  expect(line).toEqual(line.toSorted((a, b) => a - b));
});

test('two points at the same place make a step', () => {
  const line = curve(101, [0, 0], [0.5, 0.2], [0.5, 0.8], [1, 1]);
  expect(line.every(Number.isFinite)).toBe(true);
  expect(line[45]).toBeLessThan(0.25);
  expect(line[55]).toBeGreaterThan(0.75);
});

test('the strip holds red, green, blue and master side by side', () => {
  const grade = defaultGrade();
  for (const point of grade.curves.g) point[1] = 0.5;
  for (const point of grade.curves.master) point[1] = 1 - point[0];
  const strip = curveTexture(grade);
  expect(strip).toHaveLength(CURVE_SAMPLES * 4);
  expect([...strip.slice(0, 4)]).toEqual([0, 0.5, 0, 1]);
  expect([...strip.slice(-4)]).toEqual([1, 0.5, 1, 0]);
});
