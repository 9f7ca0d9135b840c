import { expect, test } from 'vitest';
import { defaultGrade, isNeutral } from './grade.ts';
import { LOOK_CATEGORIES, LOOKS, lookGrade } from './looks.ts';

test('every look has its own key and changes the picture, and no category is empty', () => {
  expect(LOOKS).toHaveLength(49);
  expect(new Set(LOOKS.map(({ key }) => key)).size).toBe(49);
  expect(LOOKS.filter((look) => isNeutral(lookGrade(look)))).toEqual([]);
  expect([...new Set(LOOKS.map(({ cat }) => cat))]).toEqual(LOOK_CATEGORIES.map(({ key }) => key));
});

test('a look changes only what its recipe names', () => {
  const grade = (key: string) => lookGrade(LOOKS.find((look) => look.key === key)!);
  expect(grade('bw')).toEqual({ ...defaultGrade(), saturation: -1, contrast: 0.12 });
  expect(grade('print').curves.g).toEqual(defaultGrade().curves.g);
  expect(grade('two-tone').hsl[3]).toEqual({ h: 0.5, s: -0.2, l: 0 });
  expect(grade('steel').wheels.lift.x).toBeCloseTo(Math.cos((220 * Math.PI) / 180) * 0.4);
});
