/**
 * Without a GPU most frames need no WebGL: their footage is in memory, and what lies over it stays the same for
 * a while. So such a frame is a list at first. It is drawn as soon as somebody wants the scene itself.
 */

import type { Picture, TargetBox } from './Gpu.ts';

/** A picture without any effects, as it lies over the frame. */
export type PlainLayer = {
  picture: Picture;
  version: number;
  /** From the quad's corners to the frame. */
  place: Float32Array;
  opacity: number;
  /** What it can change. */
  box: TargetBox;
};

export type DeferredFrame = {
  /** It hides all of the frame, which is black without any. */
  footage: Picture | null;
  layers: PlainLayer[];
};

/** Whether both look the same. */
export function areSameLayers(layers: PlainLayer[], others: PlainLayer[]): boolean {
  return layers.length === others.length && layers.every((layer, i) => isSameLayer(layer, others[i]!));
}

function isSameLayer(a: PlainLayer, b: PlainLayer): boolean {
  return (
    a.picture === b.picture &&
    a.version === b.version &&
    a.opacity === b.opacity &&
    a.place.every((value, i) => value === b.place[i])
  );
}
