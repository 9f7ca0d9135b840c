/**
 * For kinds of clips that are drawn on a canvas. Each clip keeps its canvas, which is uploaded only when it has
 * changed.
 */

import type { Size } from '#shared/geometry.ts';
import type { Clip } from '#shared/project.ts';
import type { ClipLayer } from '../frame/frame.ts';
import type { FrameSources, LayerCache } from './kind.ts';

/** `width` and `height` are those of the clip's layer. The canvas itself can have more pixels. */
export type ClipCanvas = Size & { readonly canvas: HTMLCanvasElement };

/** Returns the clip's canvas of this class. Creates it if the clip has none, or one of another class. */
export function canvasOf<Kind extends object>(cache: LayerCache, { id }: Pick<Clip, 'id'>, Kind: new () => Kind): Kind {
  const known = cache.get(id);
  if (known instanceof Kind) return known;
  const made = new Kind();
  cache.set(id, made);
  return made;
}

/** Uploads a canvas if it has changed, and returns it as the clip's layer. */
export function canvasLayer(
  { comp, keep }: FrameSources,
  { id: key }: Pick<Clip, 'id'>,
  { canvas, width, height }: ClipCanvas,
  changed: boolean,
): ClipLayer {
  if (changed || !comp.hasTexture(key)) comp.upload(key, canvas, canvas.width, canvas.height);
  keep.add(key);
  return { key, width, height };
}
