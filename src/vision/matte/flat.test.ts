import { expect, test } from 'vitest';
import { cutFlat } from './flat.ts';

const [width, height] = [160, 90];
type Shade = (x: number, y: number) => number;

/** The share of the picture that is cut out, with a thing of one shade before a wall. */
function cutShare(wall: Shade, shade: number, isThing: (x: number, y: number) => boolean): number {
  const pixels = Uint8Array.from({ length: 3 * width * height }, (_, i) => {
    const [x, y] = [(Math.floor(i / 3) % width) / width, Math.floor(i / 3 / width) / height];
    return isThing(x, y) ? shade : Math.min(255, wall(x, y));
  });
  const matte = cutFlat({ width, height, pixels }, 0.25, true, true).pixels;
  return matte.reduce((sum, value) => sum + value, 0) / 255 / matte.length;
}

test('cuts out a thing before a softly lit wall that stands on the lower edge and covers most of it', () => {
  const share = cutShare(
    (_, y) => 248 - 42 * y,
    70,
    (x, y) => x >= 0.2 && x < 0.75 && y >= 0.4,
  );
  expect(share).toBeCloseTo(0.55 * 0.6, 2);
});

test('keeps all of a black thing before a wall on which the light is too bright for the camera', () => {
  const share = cutShare(
    (x, y) => 300 - 70 * x - 70 * y,
    2,
    (x, y) => x >= 0.1 && x < 0.6 && y >= 0.1 && y < 0.6,
  );
  expect(share).toBeGreaterThan(0.24);
});
