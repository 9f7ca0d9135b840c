/**
 * A frame that isn't drawn yet, but kept as a list of layers. Without a GPU, drawing with WebGL is slow and most frames
 * don't need it: their footage is in memory, and the layers over it rarely change. `FrameReadback` and `SoftwareScreen`
 * use the list; `Compositor.drawScene` draws it for everybody else.
 */

import type { Picture, TargetBox } from './Gpu.ts';

/** A picture that is drawn without effects. */
export type PlainLayer = {
  picture: Picture;
  version: number;
  /** The matrix from the quad's corners to the frame. */
  place: Float32Array;
  opacity: number;
  /** The part of the frame that it can change. */
  box: TargetBox;
};

export type DeferredFrame = {
  /** It covers the whole frame. Null for a black background. */
  footage: Picture | null;
  layers: PlainLayer[];
};

/** Whether both lists look the same when drawn. */
export function areSameLayers(layers: PlainLayer[], others: PlainLayer[]): boolean {
  return layers.length === others.length && layers.every((layer, i) => isSameLayer(layer, others[i]!));
}

function isSameLayer(a: PlainLayer, b: PlainLayer): boolean {
  return (
    a.picture === b.picture &&
    a.version === b.version &&
    a.opacity === b.opacity &&
    // In a frame of another size, the same place has other pixels.
    a.box.w === b.box.w &&
    a.box.h === b.box.h &&
    a.place.every((value, i) => value === b.place[i])
  );
}
