import { expect, test } from 'vitest';
import { type MatteUse, matteId, matteLevels, newMatte, PERSON_USE } from './mattes.ts';

test.each<[string, MatteUse]>([
  ['person2', PERSON_USE],
  ['subject', newMatte('subject')],
  ['flat@0.25,1', newMatte('flat')],
  ['flat@0.30,0', { ...newMatte('flat'), tolerance: 0.3, inner: false }],
  ['object@0.500,0.250,1.50', newMatte('object', { x: 0.5, y: 0.25, t: 1.5 })],
  ['object', newMatte('object')],
])('the matte of %s keeps its stored name', (name, use) => expect(matteId(use)).toBe(name));

test.each([
  [0, 0.03, 0.97],
  [0.5, 0.42, 0.98],
  [1, 0.82, 0.98],
  [-0.5, 0.02, 0.58],
  [-3, 0.02, 0.18],
])('a matte shrunk by %d is stretched from %d to %d', (shrink, black, white) => {
  const levels = matteLevels(shrink);
  expect(levels[0]).toBeCloseTo(black);
  expect(levels[1]).toBeCloseTo(white);
});
