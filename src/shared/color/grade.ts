/** A colour grade: node 1 with its sliders, curves, wheels and LUT, and the further nodes after it. */

import type { FollowLink } from '../tracking/follow.ts';
import type { MatteUse } from '../tracking/mattes.ts';

export const BASIC = [
  'temp',
  'tint',
  'saturation',
  'vibrance',
  'exposure',
  'contrast',
  'highlights',
  'shadows',
  'whites',
  'blacks',
  'brilliance',
  'sharpen',
  'grain',
  'fade',
  'vignette',
] as const;
export type BasicKey = (typeof BASIC)[number];

export type LutRef = {
  /** "builtin:" and a ready look's key, or "file:" and a path. */
  id: string;
  name: string;
  intensity: number;
  /** Applied before the node's other adjustments. */
  first: boolean;
};

export type HslShift = { h: number; s: number; l: number };
export type CurvePoint = [x: number, y: number];
export type CurveKey = 'master' | 'r' | 'g' | 'b';
export type Wheel = { x: number; y: number; m: number };
export type WheelKey = 'lift' | 'gamma' | 'gain' | 'offset';

export const BLEND_MODES = ['normal', 'add', 'multiply', 'screen', 'overlay', 'soft'] as const;
export type BlendMode = (typeof BLEND_MODES)[number];

export type NodeGroup = { kind: 'parallel' | 'layer'; blend?: BlendMode };

export type Grade = Record<BasicKey, number> & {
  enabled: boolean;
  lut: LutRef | null;
  /** Shifts of the eight bands, in the order of `HSL_BANDS`. */
  hsl: HslShift[];
  curves: Record<CurveKey, CurvePoint[]>;
  wheels: Record<WheelKey, Wheel>;
  soften?: number;
  baseOff?: boolean;
  baseAmount?: number;
  baseName?: string;
  /** Nodes 2, 3, … in chain order. */
  layers?: ColorLayer[];
  groups?: Record<string, NodeGroup>;
};

export type ColorKey = {
  on: boolean;
  /** Fraction of a turn. */
  hue: number;
  hueWidth: number;
  satMin: number;
  satMax: number;
  lumMin: number;
  lumMax: number;
  soft: number;
};

export type ColorShape = {
  type: 'none' | 'ellipse' | 'rect' | 'linear';
  /** Centre, as an offset from the picture's centre in shares of its size. */
  x: number;
  y: number;
  w: number;
  h: number;
  /** Degrees. */
  rotation: number;
  feather: number;
  follow?: Omit<FollowLink, 'clipId'> | null;
};

export type ColorMask = {
  key: ColorKey;
  shape: ColorShape;
  invert: boolean;
  matte?: MatteUse | null;
  /** Takes the selection that another node makes. */
  from?: { node: string; invert?: boolean } | null;
};

export type ColorLayer = {
  id: string;
  name: string;
  enabled: boolean;
  amount: number;
  mask: ColorMask;
  grade: Grade;
  group?: string;
  /** Only on grades made for drawing: the node shows its selection. */
  view?: boolean;
  beauty?: { smooth: number; bright: number };
  match?: { ref: string; what: string };
};

/** The numbered view of every node of a grade; node 1 has the id "base". */
export type ColorNode = {
  id: string;
  number: number;
  name: string;
  enabled: boolean;
  amount: number;
  grade: Grade;
  mask: ColorMask | null;
  layer: ColorLayer | null;
  group?: string;
};
