/** For tests: a picture of a ground with enough pattern to be tracked. */

import type { Size } from '#shared/geometry.ts';

/** `placeOf` returns the place on the ground that a pixel shows. */
export function testPicture({ width, height }: Size, placeOf: (x: number, y: number) => readonly [number, number]) {
  return Uint8Array.from({ length: width * height }, (_, at) => {
    const [x, y] = placeOf(at % width, Math.floor(at / width));
    const fine = Math.sin(x / 3 + Math.sin(y / 7)) + Math.sin(y / 2.7 + Math.cos(x / 9));
    const broad = Math.sin(x / 17 + Math.cos(y / 23)) + Math.sin(y / 19 - x / 31);
    return 128 + 20 * fine + 40 * broad;
  });
}
