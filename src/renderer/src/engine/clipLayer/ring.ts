/** Draws texts whose words run in a ring around a person. `ring/RingCanvas.ts` paints them. */

import { layerKind } from '#shared/layers/kind.ts';
import { DEFAULT_RING } from '#shared/layers/person.ts';
import { wholeOf } from '#shared/layers/whole.ts';
import type { Clip } from '#shared/project.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import type { ClipLayer } from '../frame/frame.ts';
import { drawPersonOver } from '../frame/person.ts';
import { layerDraw } from '../frame/picture.ts';
import { draw } from '../gl/passes/layer.ts';
import { RingCanvas, ringShape } from '../ring/RingCanvas.ts';
import { canvasOf } from './canvas.ts';
import { detailOf } from './detail.ts';
import type { LayerPainter } from './kind.ts';

export function hasRing(clip: Clip): boolean {
  return !!clip.ring && layerKind(clip) === 'text';
}

/** The layer's own picture is the half behind the person; `front` is the texture key of the other half. */
type RingLayer = ClipLayer & { front: string };

export const RING_PAINTER: LayerPainter<RingLayer> = {
  size: (_, view, { text = DEFAULT_TEXT, ring = DEFAULT_RING }) => {
    const { width, height } = ringShape(text, ring, view.width);
    return { width, height };
  },
  layer: ({ comp, cache, keep, t }, view, clip) => {
    const { id: key, text = DEFAULT_TEXT, ring = DEFAULT_RING } = clip;
    const { width, height } = ringShape(text, ring, view.width);
    const canvas = canvasOf(cache, clip, RingCanvas);
    const detail = detailOf(comp, view, clip, t, { width, height });
    const { start, offset } = wholeOf(view, clip);
    const changed = canvas.render(text, ring, t - start + offset, view.width, detail);
    const front = `${key}:front`;
    for (const [half, { canvas: picture }] of [
      [key, canvas.back],
      [front, canvas.front],
    ] as const) {
      if (changed || !comp.hasTexture(half)) comp.upload(half, picture, picture.width, picture.height);
      keep.add(half);
    }
    return { key, front, width, height };
  },
  draw: (frame, clip, layer) => {
    if (!layer) return false;
    const back = layerDraw(frame, clip, layer);
    draw(frame.comp, back);
    drawPersonOver(frame, clip);
    draw(frame.comp, { ...back, key: layer.front });
    return true;
  },
};
