/**
 * Paints hundreds of thousands of tiny squares: the dots of spray, and the gaps in chalk. A canvas would be too slow,
 * so they are written directly to the pixels of an image with one colour.
 */

import { hex } from '#shared/color/rgb.ts';
import type { Size } from '#shared/geometry.ts';

/** Returns a transparent image in this colour. Reuses `used` if it has the right size. */
export function emptyGrainImage({ width, height }: Size, color: string, used?: ImageData): ImageData {
  const image = used?.width === width && used.height === height ? used : new ImageData(width, height);
  const packed = hex(color);
  // A pixel's red comes first in memory, and so is the lowest byte.
  new Uint32Array(image.data.buffer).fill((packed >> 16) | (packed & 0xff00) | ((packed & 255) << 16));
  return image;
}

export function putGrain({ data, width, height }: ImageData, x: number, y: number, side: number): void {
  const [right, bottom] = [x + side, y + side];
  const lastColumn = Math.min(width, Math.ceil(right));
  const lastRow = Math.min(height, Math.ceil(bottom));
  for (let row = Math.max(0, Math.floor(y)); row < lastRow; row++) {
    const high = Math.min(bottom, row + 1) - Math.max(y, row);
    for (let column = Math.max(0, Math.floor(x)); column < lastColumn; column++) {
      const covered = high * (Math.min(right, column + 1) - Math.max(x, column));
      const at = 4 * (row * width + column) + 3;
      data[at] = data[at]! + (255 - data[at]!) * covered;
    }
  }
}
