/** Passes that read the frame and change a part of it; the rest costs nothing but a copy. */

import { clamp } from '#shared/numbers.ts';
import type { Compositor } from '../Compositor.ts';
import type { Picture } from '../Gpu.ts';
import { drawPlain } from './plain.ts';

/** Project pixels from the frame's centre, y downwards, and the perspective divisor that they were divided by. */
export type ProjectedPoint = [x: number, y: number, w: number];

/** What comes as close to the camera as this can be anywhere. */
const TOO_CLOSE = 0.1;

/**
 * Draws the scene anew, of which nothing changes but what lies between the spots, with `room` project pixels around
 * them. `draw` gets the scene as it was.
 */
export function redrawRegion(
  comp: Compositor,
  spots: ProjectedPoint[],
  room: number,
  draw: (before: Picture) => void,
): void {
  const { gpu, projectW, projectH } = comp;
  const scene = comp.drawScene();
  const next = comp.targets.take(scene.w, scene.h);
  gpu.into(next);
  const isAnywhere = spots.some(([, , w]) => w < TOO_CLOSE);
  if (!isAnywhere) {
    drawPlain(gpu, scene);
    const pixel = (at: number, length: number, pixels: number) => clamp((at / length + 0.5) * pixels, 0, pixels);
    const xs = spots.map(([x]) => x);
    const ys = spots.map(([, y]) => -y);
    const left = Math.floor(pixel(Math.min(...xs) - room, projectW, scene.w));
    const bottom = Math.floor(pixel(Math.min(...ys) - room, projectH, scene.h));
    const right = Math.ceil(pixel(Math.max(...xs) + room, projectW, scene.w));
    const top = Math.ceil(pixel(Math.max(...ys) + room, projectH, scene.h));
    gpu.into(next, false, { x: left, y: bottom, w: right - left, h: top - bottom });
  }
  draw(scene);
  comp.replaceScene(next);
}
