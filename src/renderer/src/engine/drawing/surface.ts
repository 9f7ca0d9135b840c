/** Canvases on which pictures are put together before they are shown. */

import type { Size } from '#shared/geometry.ts';

export type Surface = CanvasRenderingContext2D;

export function newSurface(): Surface {
  return document.createElement('canvas').getContext('2d', { willReadFrequently: true })!;
}

/** Gives it this size, with nothing on it. */
export function clearSurface(surface: Surface, { width, height }: Size): void {
  const { canvas } = surface;
  if (canvas.width === width && canvas.height === height) {
    surface.clearRect(0, 0, width, height);
    return;
  }
  canvas.width = width;
  canvas.height = height;
}

const shared = new Map<string, Surface>();

/** An empty one that all share: what is on it is used at once. */
export function scratchSurface(use: 'stroke' | 'gaps' | 'fading' | 'glow', size: Size): Surface {
  const surface = shared.get(use) ?? newSurface();
  shared.set(use, surface);
  clearSurface(surface, size);
  return surface;
}
