/** What the tests of clip masks draw with, in the page. */

import type { Mask } from '#shared/layers/mask.ts';
import { drawMasks } from '#window/engine/masks/drawMasks.ts';

/** How much the masks leave of a layer at points given in shares of it, 0 to 1. */
export function leftAt(masks: Mask[], points: readonly [x: number, y: number][], width = 400, height = 200): number[] {
  const surface = new OffscreenCanvas(width, height).getContext('2d')!;
  drawMasks(surface, masks, width, height);
  return points.map(([x, y]) => {
    const pixel = surface.getImageData(Math.floor(x * width), Math.floor(y * height), 1, 1);
    return pixel.data[3]! / 255;
  });
}
