/** The library of ready curves for the stretch between two keyframes. */

import { type CurveShape, ease, type Handles, handles, PRESET_HANDLES } from './easing.ts';
import { segmentEase } from './keyframes.ts';

export const CURVE_GROUPS = ['basic', 'in', 'out', 'inOut', 'back', 'style', 'motion'] as const;
export type CurveGroup = (typeof CURVE_GROUPS)[number];

export const CURVE_FEELS = ['smooth', 'strong', 'bounce', 'sharp'] as const;
export type CurveFeel = (typeof CURVE_FEELS)[number];

/** The classic easing families as Bézier curves that come closest to them. */
const FITTED = {
  sineIn: handles(0.36, 0, 0.671, 0.483),
  quadIn: handles(0.338, 0, 0.672, 0.343),
  cubicIn: handles(0.333, 0, 0.667, 0),
  quartIn: handles(0.512, 0, 0.743, 0.002),
  quintIn: handles(0.639, 0, 0.785, 0),
  expoIn: handles(0.686, 0.006, 0.849, 0),
  circIn: handles(0.554, 0.001, 0.999, 0.447),
  sineOut: handles(0.329, 0.517, 0.64, 1),
  quadOut: handles(0.339, 0.677, 0.672, 1),
  cubicOut: handles(0.333, 1, 0.667, 1),
  quartOut: handles(0.259, 1, 0.485, 0.997),
  quintOut: handles(0.215, 1, 0.361, 1),
  expoOut: handles(0.151, 1, 0.314, 0.994),
  circOut: handles(0.002, 0.559, 0.452, 0.999),
  sineInOut: handles(0.364, 0, 0.636, 1),
  quadInOut: handles(0.476, 0.035, 0.524, 0.965),
  cubicInOut: handles(0.654, 0, 0.346, 1),
  quartInOut: handles(0.768, 0, 0.232, 1),
  quintInOut: handles(0.839, 0, 0.161, 1),
  expoInOut: handles(0.901, 0, 0.099, 1),
  circInOut: handles(0.868, 0.122, 0.132, 0.878),
};

const SIDES = [
  { side: 'In', group: 'in', word: 'In', line: 'cvLine_in' },
  { side: 'Out', group: 'out', word: 'Out', line: 'cvLine_out' },
  { side: 'InOut', group: 'inOut', word: 'In-Out', line: 'cvLine_easy' },
] as const;

const FAMILIES = [
  { family: 'sine', word: 'Sine', strength: 'cvS_soft' },
  { family: 'quad', word: 'Quad', strength: 'cvS_soft' },
  { family: 'cubic', word: 'Cubic', strength: 'cvS_medium' },
  { family: 'quart', word: 'Quart', strength: 'cvS_strong' },
  { family: 'quint', word: 'Quint', strength: 'cvS_strong' },
  { family: 'expo', word: 'Expo', strength: 'cvS_veryStrong' },
  { family: 'circ', word: 'Circ', strength: 'cvS_round' },
] as const;

/** Slow at both ends, by the share of the time that each handle reaches. */
function easy(reach: number): Handles {
  return handles(reach, 0, 1 - reach, 1);
}

const ROWS = [
  { id: 'linear', group: 'basic', label: 'cv_linear', line: 'cvLine_linear', bez: PRESET_HANDLES.linear },
  { id: 'easy33', group: 'basic', label: 'cv_easy', line: 'cvLine_easy', strength: 'cvS_soft', bez: easy(1 / 3) },
  { id: 'easy50', group: 'basic', label: 'cv_easy50', line: 'cvLine_easy', strength: 'cvS_medium', bez: easy(0.5) },
  { id: 'easy75', group: 'basic', label: 'cv_easy75', line: 'cvLine_easy', strength: 'cvS_strong', bez: easy(0.75) },
  { id: 'easy90', group: 'basic', label: 'cv_easy90', line: 'cvLine_easy', strength: 'cvS_veryStrong', bez: easy(0.9) },
  ...SIDES.flatMap(({ side, group, word: sideWord, line }) =>
    FAMILIES.map(({ family, word, strength }) => {
      const id = `${family}${side}` as const;
      return { id, group, family: `${word} ${sideWord}`, line, strength, bez: FITTED[id] };
    }),
  ),
  { id: 'backIn', group: 'back', family: 'Back In', line: 'cvLine_backIn', bez: handles(0.333, 0, 0.667, -0.567) },
  { id: 'backOut', group: 'back', family: 'Back Out', line: 'cvLine_backOut', bez: handles(0.333, 1.567, 0.667, 1) },
  {
    id: 'backInOut',
    group: 'back',
    family: 'Back In-Out',
    line: 'cvLine_backInOut',
    bez: handles(0.701, -0.358, 0.299, 1.358),
  },
  { id: 'smooth', group: 'style', label: 'ease_smooth', line: 'cvLine_smooth', bez: PRESET_HANDLES.smooth },
  { id: 'cinematic', group: 'style', label: 'ease_cinematic', line: 'cvLine_cinematic', bez: PRESET_HANDLES.cinematic },
  { id: 'apple', group: 'style', label: 'ease_apple', line: 'cvLine_apple', bez: PRESET_HANDLES.apple },
  { id: 'punch', group: 'style', label: 'ease_punch', line: 'cvLine_punch', bez: PRESET_HANDLES.punch },
  { id: 'whip', group: 'style', label: 'ease_whip', line: 'cvLine_whip', bez: PRESET_HANDLES.whip },
  { id: 'overshoot', group: 'motion', label: 'ease_overshoot', line: 'cvLine_backOut', ease: 'overshoot' },
  { id: 'bounce', group: 'motion', label: 'ease_bounce', line: 'cvLine_bounce', ease: 'bounce' },
  { id: 'spring', group: 'motion', label: 'ease_spring', line: 'cvLine_spring', ease: 'spring' },
  { id: 'hold', group: 'motion', label: 'ease_hold', line: 'cvLine_hold', ease: 'hold' },
] as const;

type Row = (typeof ROWS)[number];
export type CurveId = Row['id'];

export type ReadyCurve = CurveShape & {
  id: CurveId;
  group: CurveGroup;
  /** The key of its name's text; a curve of a family has its name in `family` instead, the same in every language. */
  label?: Extract<Row, { label: string }>['label'];
  family?: string;
  /** The keys of the texts that say how it moves, and how strongly. */
  line: Row['line'];
  strength?: Extract<Row, { strength: string }>['strength'];
};

export const CURVES: readonly ReadyCurve[] = ROWS;

/** How far a curve has risen at share `p` of its time. */
export function curveAt({ bez, ease: named }: CurveShape, p: number): number {
  if (!bez) return ease(named, p);
  return segmentEase({ t: 0, v: 0, ease: 'bezier', out: bez[0] }, { t: 1, v: 1, ease: 'linear', in: bez[1] }, p);
}

/** What a curve feels like, by which the library is filtered. */
export function curveFeel(curve: CurveShape): CurveFeel {
  if (curve.ease === 'hold') return 'sharp';
  let lowest = 0;
  let highest = 1;
  let fall = 0;
  let rise = 0;
  let before = curveAt(curve, 0);
  for (let i = 1; i <= 100; i++) {
    const now = curveAt(curve, i / 100);
    lowest = Math.min(lowest, now);
    highest = Math.max(highest, now);
    fall = Math.max(fall, before - now);
    rise = Math.max(rise, (now - before) * 100);
    before = now;
  }
  if (lowest < -0.02 || highest > 1.02 || fall > 0.004) return 'bounce';
  if (rise < 1.1) return 'sharp';
  return rise > 2.6 ? 'strong' : 'smooth';
}
