/*
 * Checks the order in which a look's name is chosen: the LUT's name first, then a fixed name for
 * adjustment clips, then the clip's name without its last extension.
 */
import { expect, test } from 'vitest';
import { defaultGrade } from '#shared/color/grade.ts';
import { lookName } from './lookFiles.ts';

const TEAL = { lut: { id: 'file:/Teal.cube', name: 'Teal', intensity: 1, first: false } };

test.each([
  ['beach.day', { kind: 'video', name: 'beach.day.mp4' }, defaultGrade()],
  ['Teal +', { kind: 'video', name: 'beach.mp4' }, TEAL],
  ['My look', { kind: 'adjust', name: 'Adjustment 1.5' }, defaultGrade()],
] as const)('a look is kept as “%s”', (name, clip, grade) => {
  expect(lookName(clip, grade)).toBe(name);
});
