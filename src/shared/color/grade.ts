/**
 * A colour grade: node 1 with its sliders, curves, wheels and LUT, and the further nodes after it.
 * Functions that only read a grade take a `Partial<Grade>`: one from an older project file lacks the fields
 * that came later.
 */

import type { FollowLink } from '../tracking/follow.ts';
import type { MatteUse } from '../tracking/mattes.ts';

/** Stands for the whole video wherever a clip's id names a grade. */
export const WHOLE_VIDEO = '@video';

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

/** What the id of a LUT from a file begins with. Its path follows. */
export const LUT_FILE = 'file:';

export type LutRef = {
  /** "builtin:" and a ready look's key, or `LUT_FILE` and a path. */
  id: string;
  name: string;
  intensity: number;
  /** Applied before the node's other adjustments. */
  first: boolean;
};

/** The bands that hue, saturation and lightness are shifted in; hues in degrees. */
export const HSL_BANDS = [
  { key: 'red', hue: 0, swatch: '#e5484d' },
  { key: 'orange', hue: 30, swatch: '#f08c3a' },
  { key: 'yellow', hue: 60, swatch: '#f2d43d' },
  { key: 'green', hue: 120, swatch: '#46c35b' },
  { key: 'aqua', hue: 180, swatch: '#3fd0d4' },
  { key: 'blue', hue: 225, swatch: '#4a7df0' },
  { key: 'purple', hue: 275, swatch: '#9a5cf0' },
  { key: 'magenta', hue: 320, swatch: '#e64fc4' },
] as const;
export type HslBand = (typeof HSL_BANDS)[number]['key'];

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
  /** Node 1's own switch, strength and name. */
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

export function defaultGrade(): Grade {
  return {
    enabled: true,
    lut: null,
    temp: 0,
    tint: 0,
    saturation: 0,
    vibrance: 0,
    exposure: 0,
    contrast: 0,
    highlights: 0,
    shadows: 0,
    whites: 0,
    blacks: 0,
    brilliance: 0,
    sharpen: 0,
    grain: 0,
    fade: 0,
    vignette: 0,
    hsl: HSL_BANDS.map(() => ({ h: 0, s: 0, l: 0 })),
    curves: { master: identityCurve(), r: identityCurve(), g: identityCurve(), b: identityCurve() },
    wheels: { lift: centredWheel(), gamma: centredWheel(), gain: centredWheel(), offset: centredWheel() },
  };
}

export function identityCurve(): CurvePoint[] {
  return [
    [0, 0],
    [1, 1],
  ];
}

export function centredWheel(): Wheel {
  return { x: 0, y: 0, m: 0 };
}

const NEUTRAL = defaultGrade();

/** The same grade, or a copy with the fields that it lacks. */
export function completeGrade(grade: Partial<Grade>): Grade {
  return isComplete(grade) ? grade : { ...defaultGrade(), ...grade };
}

function isComplete(grade: Partial<Grade>): grade is Grade {
  for (const field in NEUTRAL) if (!(field in grade)) return false;
  return true;
}

export function defaultMask(): ColorMask {
  return {
    key: { on: false, hue: 0, hueWidth: 0.05, satMin: 0.15, satMax: 1, lumMin: 0, lumMax: 1, soft: 0.35 },
    shape: { type: 'none', x: 0, y: 0, w: 0.5, h: 0.5, rotation: 0, feather: 0.25 },
    invert: false,
  };
}

export function newColorLayer(id: string, name: string): ColorLayer {
  return { id, name, enabled: true, amount: 1, mask: defaultMask(), grade: defaultGrade() };
}

/** Whether a node works on a part of the picture only. */
export function hasSelection(mask: ColorMask): boolean {
  return mask.key.on || mask.shape.type !== 'none' || !!mask.matte || !!mask.from;
}

export function usesLut(grade: Partial<Grade>): boolean {
  return !!grade.lut && grade.lut.intensity > 0;
}

export function usesBasic(grade: Partial<Grade>): boolean {
  return BASIC.some((slider) => grade[slider]) || (grade.soften ?? 0) > 0;
}

export function usesHsl(grade: Partial<Grade>): boolean {
  return !!grade.hsl?.some(({ h, s, l }) => h !== 0 || s !== 0 || l !== 0);
}

export function usesCurves(grade: Partial<Grade>): boolean {
  return Object.values(grade.curves ?? {}).some((points) => !isIdentityCurve(points));
}

export function isIdentityCurve(points: CurvePoint[]): boolean {
  return points.length === 2 && points.every(([x, y], i) => x === i && y === i);
}

export function usesWheels(grade: Partial<Grade>): boolean {
  return Object.values(grade.wheels ?? {}).some(({ x, y, m }) => x !== 0 || y !== 0 || m !== 0);
}

/** Whether the grade's own adjustments change nothing; its switch and its further nodes don't count. */
export function isFlat(grade: Partial<Grade> | undefined): boolean {
  if (!grade) return true;
  return !(usesLut(grade) || usesBasic(grade) || usesHsl(grade) || usesCurves(grade) || usesWheels(grade));
}

/** Whether a node has to be drawn. */
export function takesPart(layer: ColorLayer): boolean {
  return layer.enabled && (!!layer.view || (layer.amount > 0 && !isFlat(layer.grade)));
}

export function activeLayers(grade: Partial<Grade> | undefined): ColorLayer[] {
  return grade?.enabled === false ? [] : (grade?.layers ?? []).filter(takesPart);
}

/** Whether node 1 has to be drawn. */
export function baseActive(grade: Partial<Grade> | undefined): boolean {
  return !!grade && !grade.baseOff && (grade.baseAmount ?? 1) > 0 && !isFlat(grade);
}

/** Whether a picture with this grade looks as it does without one. */
export function isNeutral(grade: Partial<Grade> | undefined): boolean {
  return grade?.enabled === false || (!baseActive(grade) && activeLayers(grade).length === 0);
}
