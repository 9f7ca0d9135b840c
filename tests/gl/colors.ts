/** Colours, grades that make them, and comparing them. */

import { expect } from 'vitest';
import { type ColorLayer, defaultGrade, defaultMask, type Grade, newColorLayer } from '#shared/color/grade.ts';

export const [BLACK, WHITE, RED, GREEN, BLUE] = [
  [0, 0, 0],
  [255, 255, 255],
  [255, 0, 0],
  [0, 255, 0],
  [0, 0, 255],
] as const;

/** Every channel within a rounding or two. */
export function expectColors(
  actual: readonly (readonly number[])[],
  expected: readonly (readonly number[])[],
  within = 2,
) {
  // A colour that was never read becomes NaN, which is not within any distance, so it fails. Both
  // lists are flattened, so their colours need the same number of channels.
  const apart = expected.flat().map((value, i) => Math.abs(value - (actual.flat()[i] ?? Number.NaN)));
  if (!apart.every((distance) => distance <= within)) expect(actual).toEqual(expected);
}

/** Wheels that add to every channel, or multiply it. */
export const offsetWheels = (amount: number) => ({ ...defaultGrade().wheels, offset: { x: 0, y: 0, m: amount / 0.2 } });
/**
 * A factor of 2 gives m = (2 − 1) / 0.5 = 2, and a factor of 1 gives 0.
 */
export const gainWheels = (factor: number) => ({
  ...defaultGrade().wheels,
  gain: { x: 0, y: 0, m: (factor - 1) / 0.5 },
});
/**
 * The edge is hard because nothing is feathered; the width is still that of the default mask.
 */
export const LEFT_HALF = {
  ...defaultMask(),
  shape: { ...defaultMask().shape, type: 'rect' as const, x: -0.25, h: 2, feather: 0 },
};
/**
 * `more` comes last and may replace even the grade.
 */
export const colorNode = (id: string, wheels: Grade['wheels'], more: Partial<ColorLayer> = {}): ColorLayer => ({
  ...newColorLayer(id, id),
  grade: { ...defaultGrade(), wheels },
  ...more,
});
