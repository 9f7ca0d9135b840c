import { expect, test } from 'vitest';
import { CURVES, curveAt, curveFeel } from './curves.ts';

test('the library has every curve once, and each feels as it is filed', () => {
  expect(new Set(CURVES.map((curve) => curve.id)).size).toBe(38);
  const feels = Object.fromEntries(CURVES.map((curve) => [curve.id, curveFeel(curve)]));
  const withFeel = (feel: string) => Object.keys(feels).filter((id) => feels[id] === feel);
  expect(withFeel('sharp')).toEqual(['linear', 'hold']);
  expect(withFeel('bounce')).toEqual(['backIn', 'backOut', 'backInOut', 'overshoot', 'bounce', 'spring']);
  expect(withFeel('smooth')).toEqual([
    'easy33',
    'easy50',
    'sineIn',
    'quadIn',
    'sineOut',
    'quadOut',
    'sineInOut',
    'quadInOut',
    'apple',
  ]);
});

test('every curve runs from 0 to 1', () => {
  for (const curve of CURVES) expect([curveAt(curve, 0), curveAt(curve, 1)]).toEqual([0, 1]);
});

test('the families come close to the easings they are named after', () => {
  const at = (id: string) => curveAt(CURVES.find((curve) => curve.id === id)!, 0.3);
  expect(at('cubicIn')).toBeCloseTo(0.3 ** 3, 2);
  expect(at('quintOut')).toBeCloseTo(1 - 0.7 ** 5, 2);
  expect(at('circInOut')).toBeCloseTo((1 - Math.sqrt(1 - 0.6 ** 2)) / 2, 1);
});
