/**
 * Without a GPU most frames of a film need no WebGL: their footage is in memory, and what lies over it stays the same for
 * a while. So such a frame is a list at first. It is drawn as soon as somebody wants the scene itself.
 */

import type { Box, Picture } from './Gpu.ts';

/** A picture without any effects, as it lies over the frame. */
export type PlainLayer = {
  picture: Picture;
  version: number;
  /** From the quad's corners to the frame. */
  place: Float32Array;
  opacity: number;
  /** What it can change. */
  box: Box;
};

export type Ground = {
  /** It hides all of the frame, which is black without any. */
  footage: Picture | null;
  layers: PlainLayer[];
};
