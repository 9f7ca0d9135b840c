/** Canvases to paint on, and shared ones for intermediate steps. */

import type { Size } from '#shared/geometry.ts';

export type Surface = CanvasRenderingContext2D;

export function newSurface(): Surface {
  return document.createElement('canvas').getContext('2d', { willReadFrequently: true })!;
}

/** Clears a surface, and sets its size. */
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

/** Returns an empty surface that is shared by everybody: use it at once, as the next call clears it. */
export function scratchSurface(use: 'stroke' | 'gaps' | 'fading' | 'glow', size: Size): Surface {
  const surface = shared.get(use) ?? newSurface();
  shared.set(use, surface);
  clearSurface(surface, size);
  return surface;
}
