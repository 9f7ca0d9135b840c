/** Clip masks: the shapes that decide which part of a clip's picture is kept. */

import type { Keyframe } from '../motion/keyframes.ts';
import type { FollowLink } from '../tracking/follow.ts';

export const MASK_KINDS = ['ellipse', 'rect', 'linear', 'mirror', 'heart', 'star', 'path'] as const;
export type MaskKind = (typeof MASK_KINDS)[number];

export const MASK_OPS = ['add', 'subtract', 'intersect'] as const;
export type MaskOp = (typeof MASK_OPS)[number];

export const MASK_KEY_PROPS = ['x', 'y', 'w', 'h', 'rotation', 'feather'] as const;
export type MaskKeyProp = (typeof MASK_KEY_PROPS)[number];

/** Places and sizes are shares of the clip's own picture, from its centre, y downwards. */
export type Mask = {
  id: string;
  kind: MaskKind;
  op: MaskOp;
  enabled: boolean;
  x: number;
  y: number;
  w: number;
  h: number;
  /** Degrees. */
  rotation: number;
  feather: number;
  expand: number;
  round: number;
  invert: boolean;
  /** The outline of a "path" mask, in shares of its box. */
  points?: [number, number][];
  keys?: Partial<Record<MaskKeyProp, Keyframe[]>>;
  follow?: Omit<FollowLink, 'clipId'> | null;
};
