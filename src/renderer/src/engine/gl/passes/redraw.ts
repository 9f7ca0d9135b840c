/** For passes that read the frame and change a part of it, such as glass: the rest of the frame is only copied. */

import { clamp } from '#shared/numbers.ts';
import type { Compositor } from '../Compositor.ts';
import type { Picture } from '../Gpu.ts';
import { drawPlain } from './plain.ts';

/** A point in the frame, in project pixels from its centre, y downwards. `w` is the divisor of its perspective. */
export type ProjectedPoint = [x: number, y: number, w: number];

/** With a smaller divisor, a point is so close to the camera that it can be anywhere in the frame. */
const TOO_CLOSE = 0.1;

/**
 * Replaces the scene by a copy in which `draw` changes the region of these points, with `room` project pixels around
 * it. `draw` gets the old scene to read from.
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
