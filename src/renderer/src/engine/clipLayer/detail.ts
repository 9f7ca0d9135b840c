/** How many pixels a canvas needs for its layer to be sharp at the size at which it is shown. */

import type { Size } from '#shared/geometry.ts';
import { placed } from '#shared/motion/clipTime.ts';
import { stretchOf } from '#shared/motion/keyframes.ts';
import { clamp } from '#shared/numbers.ts';
import type { Clip, Project } from '#shared/project.ts';
import type { Compositor } from '../gl/Compositor.ts';

/** A layer can be enlarged by this factor before it is drawn again with more pixels. */
const SLACK = 1.15;
const LONGEST_SIDE = 8192;

/**
 * Returns how many canvas pixels to draw for each pixel of the layer at scale 1. It is always a power of two, so that a
 * layer that grows slowly isn't drawn again for every frame.
 */
export function detailOf(comp: Compositor, view: Project, clip: Clip, t: number, { width, height }: Size): number {
  const place = placed(view, clip, t);
  const shown = (comp.size.w / comp.projectW) * place.scale * Math.max(1, stretchOf(place));
  const most = Math.min(LONGEST_SIDE, comp.gpu.maxSize) / Math.max(width, height);
  return Math.min(2 ** clamp(Math.ceil(Math.log2(shown / SLACK)), -3, 3), Math.max(1, most));
}
