/**
 * Uploads the picture of a clip's masks. It is drawn again only when the masks or the size of the layer have changed.
 */

import { activeMasks } from '#shared/layers/mask.ts';
import type { Clip } from '#shared/project.ts';
import type { Frame } from '../frame/frame.ts';
import { drawMasks, scratchCanvas } from './drawMasks.ts';
import { maskAt } from './trackedMasks.ts';

/** The longest side of the picture, in pixels: masks have no fine detail. */
const MAX_SIDE = 1024;

/** The scratch canvas for the picture. `drawMasks` needs the ones before it. */
const PICTURE = 3;

/** Returns the texture key, for a layer of width × height at scale 1. Returns null for a clip without masks. */
export function maskTexture(
  { comp, project, t, keep }: Pick<Frame, 'comp' | 'project' | 't' | 'keep'>,
  clip: Clip,
  width: number,
  height: number,
): string | null {
  const masks = activeMasks(clip.masks).map((mask) => maskAt(project, clip, mask, t));
  if (masks.length === 0) return null;
  const shrink = Math.min(1, MAX_SIDE / Math.max(width, height));
  const [w, h] = [width, height].map((side) => Math.max(2, Math.round(side * shrink))) as [number, number];
  // The key describes the masks, so clips and frames with the same masks share the texture.
  const shapes = masks.map(({ id, enabled, keys, follow, ...shape }) => shape);
  const key = `mask:${JSON.stringify([w, h, shapes])}`;
  keep.add(key);
  if (!comp.hasTexture(key)) {
    const picture = scratchCanvas(PICTURE, w, h);
    drawMasks(picture, masks, w, h);
    comp.upload(key, picture.canvas, w, h);
  }
  return key;
}
