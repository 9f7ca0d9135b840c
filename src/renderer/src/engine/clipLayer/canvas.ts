/** For kinds that are drawn on a canvas: each clip keeps its own, which goes to the GPU only when it has changed. */

import type { Size } from '#shared/geometry.ts';
import type { Clip } from '#shared/project.ts';
import type { ClipLayer } from '../frame/frame.ts';
import type { FrameSources, LayerCache } from './kind.ts';

/** The size is that of the clip's layer, which the canvas may draw more finely. */
export type ClipCanvas = Size & { readonly canvas: HTMLCanvasElement };

/** The clip's canvas of that class, which is made when it had another or none. */
export function canvasOf<Kind extends object>(cache: LayerCache, { id }: Pick<Clip, 'id'>, Kind: new () => Kind): Kind {
  const known = cache.get(id);
  if (known instanceof Kind) return known;
  const made = new Kind();
  cache.set(id, made);
  return made;
}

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
