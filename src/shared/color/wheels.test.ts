import { expect, test } from 'vitest';
import { defaultGrade } from './grade.ts';
import { wheelTint, wheelVectors } from './wheels.ts';

test('pucks in the centre leave the picture alone', () => {
  expect(wheelVectors(defaultGrade())).toEqual({
    lift: [0, 0, 0],
    gamma: [1, 1, 1],
    gain: [1, 1, 1],
    offset: [0, 0, 0],
  });
});

test('a puck pushes towards its colour, no further than the rim', () => {
  const [r, g, b] = wheelTint(Math.cos((2 * Math.PI) / 3) * 5, Math.sin((2 * Math.PI) / 3) * 5);
  expect(r).toBeCloseTo(-0.5);
  expect(g).toBeCloseTo(1);
  expect(b).toBeCloseTo(-0.5);
});

test('each wheel has its own reach', () => {
  const grade = defaultGrade();
  grade.wheels.gamma = { x: 1, y: 0, m: 0 };
  grade.wheels.gain = { x: 0, y: 0, m: -1 };
  grade.wheels.offset = { x: 1, y: 0, m: 1 };
  const { gamma, gain, offset } = wheelVectors(grade);
  expect(gamma[0]).toBeCloseTo(2 ** 0.5);
  expect(gamma[1]).toBeCloseTo(2 ** -0.25);
  expect(gain).toEqual([0.5, 0.5, 0.5]);
  expect(offset[0]).toBeCloseTo(0.35);
  expect(offset[2]).toBeCloseTo(0.125);
});
