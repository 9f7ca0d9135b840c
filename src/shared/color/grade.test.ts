import { describe, expect, test } from 'vitest';
import { curveTexture } from './curves.ts';
import { defaultGrade, type Grade, isNeutral, newColorLayer, takesPart, usesCurves } from './grade.ts';
import { colorPasses } from './passes.ts';
import { wheelVectors } from './wheels.ts';

function graded(change: Partial<Grade>): Grade {
  return { ...defaultGrade(), ...change };
}

const lut = { id: 'builtin:cinema', name: 'Cinema', intensity: 1, first: false };
const activeLayer = { ...newColorLayer('a', ''), grade: graded({ exposure: 0.2 }) };

describe('a grade is neutral', () => {
  test.each<[string, Grade | undefined]>([
    ['missing', undefined],
    ['as it starts', defaultGrade()],
    ['switched off', graded({ enabled: false, exposure: 1, layers: [activeLayer] })],
    ['with a LUT of no intensity', graded({ lut: { ...lut, intensity: 0 } })],
    ['with node 1 off', graded({ exposure: 1, baseOff: true })],
    ['with node 1 at no strength', graded({ exposure: 1, baseAmount: 0 })],
    ['with nodes that change nothing', graded({ layers: [newColorLayer('a', '')] })],
  ])('%s', (_, grade) => expect(isNeutral(grade)).toBe(true));
});

describe('a grade is drawn', () => {
  const [first, ...bands] = defaultGrade().hsl;
  test.each<[string, Partial<Grade>]>([
    ['with a slider moved', { vignette: -0.1 }],
    ['with skin smoothing alone', { soften: 0.1 }],
    ['with a LUT', { lut }],
    ['with a band shifted', { hsl: [{ ...first!, l: 0.1 }, ...bands] }],
    ['with a node that takes part', { layers: [activeLayer] }],
  ])('%s', (_, change) => expect(isNeutral(graded(change))).toBe(false));
});

test('a node without strength takes part only while its selection is looked at', () => {
  expect(takesPart({ ...activeLayer, amount: 0 })).toBe(false);
  expect(takesPart({ ...activeLayer, amount: 0, view: true })).toBe(true);
  expect(takesPart({ ...activeLayer, enabled: false, view: true })).toBe(false);
});

test('a grade without the fields that came later reads as if they were untouched', () => {
  const { hsl, curves, wheels, brilliance, ...older } = defaultGrade();
  expect(isNeutral(older)).toBe(true);
  expect(usesCurves(older)).toBe(false);
  expect(wheelVectors(older)).toEqual(wheelVectors(defaultGrade()));
  expect(curveTexture(older)).toEqual(curveTexture(defaultGrade()));
  expect(colorPasses({ ...older, exposure: 0.5 })[0]?.grade).toEqual(graded({ exposure: 0.5 }));
});
