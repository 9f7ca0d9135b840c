/*
 * Checks the arithmetic of dragging and scaling with plain numbers, without a store or a pointer.
 */
import { expect, it } from 'vitest';
import { DEFAULT_TRANSFORM } from '#shared/project.ts';
import { changedFields, dragCoordinate, scaleTransform, scalingCentre } from './dragMaths.ts';

// From -30 by 24 is -6: within a magnet of 7 it becomes 0, while a magnet of 0 holds nothing. The
// last row keeps its fraction, because a distance of 0 skips the rounding.
it.each([
  ['rounds to whole pixels', 10.4, 20, 0, 30],
  ['goes to the middle when near', -30, 24, 7, 0],
  ['passes the middle when nothing holds it', -30, 24, 0, -6],
  ['leaves a coordinate that the pointer did not move', 200.25, 0, 7, 200.25],
])('%s', (_, from, by, magnet, to) => {
  expect(dragCoordinate(from, by, magnet)).toBe(to);
});

// The own width doubles with the scale, from 0.4 to 0.8. A factor of 0 is raised to the smallest
// scale.
it('scales a clip, with a width of its own in proportion, and never to nothing', () => {
  expect(scaleTransform({ ...DEFAULT_TRANSFORM, scale: 0.5 }, 1.5)).toEqual({ scale: 0.75 });
  expect(scaleTransform({ ...DEFAULT_TRANSFORM, uniform: false, scaleW: 0.4 }, 2)).toEqual({ scale: 2, scaleW: 0.8 });
  expect(scaleTransform(DEFAULT_TRANSFORM, 0)).toEqual({ scale: 0.02 });
});

// The first anchor is about 113 pixels from the corner, the second about 7, which is under the
// limit of 12. Then the box itself is returned, as its x and y are its centre.
it('scales around the anchor point, unless the corner lies on it', () => {
  const box = { x: 100, y: 100, w: 80, h: 80, rotation: 0 };
  const corner = { x: 140, y: 140 };
  expect(scalingCentre(corner, { x: 60, y: 60 }, box)).toEqual({ x: 60, y: 60 });
  expect(scalingCentre(corner, { x: 135, y: 135 }, box)).toBe(box);
});

it('writes only what has changed', () => {
  expect(changedFields({ ...DEFAULT_TRANSFORM, x: 12.4 }, { x: 12.4, y: 3 })).toEqual({ y: 3 });
});
