import { expect, test } from 'vitest';
import { type MatteUse, matteId, newMatte, PERSON_USE } from './mattes.ts';

test.each<[string, MatteUse]>([
  ['person2', PERSON_USE],
  ['subject', newMatte('subject')],
  ['flat@0.25,1', newMatte('flat')],
  ['flat@0.30,0', { ...newMatte('flat'), tolerance: 0.3, inner: false }],
  ['object@0.500,0.250,1.50', newMatte('object', { x: 0.5, y: 0.25, t: 1.5 })],
  ['object', newMatte('object')],
])('the matte of %s keeps its stored name', (name, use) => expect(matteId(use)).toBe(name));
