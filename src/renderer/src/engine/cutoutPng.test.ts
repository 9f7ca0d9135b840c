import '#window/state/testing.ts';
import { expect, test } from 'vitest';
import { newMatte } from '#shared/tracking/mattes.ts';
import { cutPixels } from './cutoutPng.ts';

const WHITE = [1, 1, 1];

test.each<[what: string, matte: number, pixel: number[], more: object, background: number[] | undefined, number[]]>([
  ['a pixel outside', 7, [9, 9, 9, 255], {}, undefined, [9, 9, 9, 0]],
  ['a pixel inside', 248, [9, 9, 9, 255], {}, undefined, [9, 9, 9, 255]],
  ['half of an edge', 128, [9, 9, 9, 255], {}, undefined, [9, 9, 9, 128]],
  ['what was see-through before', 255, [9, 9, 9, 100], {}, undefined, [9, 9, 9, 100]],
  ['an edge in front of white', 128, [191, 191, 191, 255], {}, WHITE, [128, 128, 128, 128]],
  ['the background, when that is kept', 0, [9, 9, 9, 255], { invert: true }, WHITE, [9, 9, 9, 255]],
  ['an edge that is kept with it', 128, [191, 191, 191, 255], { invert: true }, WHITE, [191, 191, 191, 127]],
  ['a tight edge', 200, [9, 9, 9, 255], { shrink: 1 }, undefined, [9, 9, 9, 0]],
  ['a loose edge', 50, [9, 9, 9, 255], { shrink: -1 }, undefined, [9, 9, 9, 255]],
])('a saved cut-out has %s as it should', (_, matte, pixel, more, background, expected) => {
  const pixels = Uint8ClampedArray.from(pixel);
  cutPixels(pixels, Uint8ClampedArray.of(matte), { ...newMatte('flat'), ...more }, background);
  expect([...pixels]).toEqual(expected);
});
