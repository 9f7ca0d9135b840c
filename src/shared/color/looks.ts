/** The ready looks: recipes of a few settings each, from which a lookup table is baked when one is first used. */

import {
  type BasicKey,
  type CurveKey,
  type CurvePoint,
  defaultGrade,
  type Grade,
  HSL_BANDS,
  type HslBand,
  type HslShift,
  type WheelKey,
} from './grade.ts';

export const LOOK_CATEGORIES = [
  { key: 'cinematic', en: 'Cinematic', ar: 'سينمائي' },
  { key: 'warm', en: 'Warm', ar: 'دافي' },
  { key: 'cool', en: 'Cool', ar: 'بارد' },
  { key: 'film', en: 'Film', ar: 'فيلم قديم' },
  { key: 'vivid', en: 'Vivid', ar: 'ألوان قوية' },
  { key: 'portrait', en: 'Portrait', ar: 'بورتريه وبشرة' },
  { key: 'bw', en: 'Black & White', ar: 'أبيض وأسود' },
] as const;
export type LookCategory = (typeof LOOK_CATEGORIES)[number];

export type Look = {
  key: string;
  cat: LookCategory['key'];
  ar: string;
  en: string;
  /** What differs from the neutral grade. */
  grade: Partial<Pick<Grade, BasicKey | 'hsl' | 'curves' | 'wheels'>>;
};

/** The look's grade. Its bands, curves and wheels are the table's own: copy them before changing them. */
export function lookGrade(look: Look): Grade {
  return { ...defaultGrade(), ...look.grade };
}

/** Pucks given as an angle in degrees (0 red, 120 green, 240 blue) and a distance from the centre. */
function wheels(pucks: Partial<Record<WheelKey, [angle: number, reach: number]>>): Grade['wheels'] {
  const puck = (key: WheelKey) => {
    const [angle, reach] = pucks[key] ?? [0, 0];
    const turn = (angle * Math.PI) / 180;
    return { x: Math.cos(turn) * reach, y: Math.sin(turn) * reach, m: 0 };
  };
  return { lift: puck('lift'), gamma: puck('gamma'), gain: puck('gain'), offset: puck('offset') };
}

function hsl(shifts: Partial<Record<HslBand, Partial<HslShift>>>): HslShift[] {
  return HSL_BANDS.map(({ key }) => ({ h: 0, s: 0, l: 0, ...shifts[key] }));
}

function curves(points: Partial<Record<CurveKey, CurvePoint[]>>): Grade['curves'] {
  return { ...defaultGrade().curves, ...points };
}

function through(...points: CurvePoint[]): CurvePoint[] {
  return points;
}

function sCurve(strength: number): CurvePoint[] {
  return through([0, 0], [0.25, 0.25 - strength], [0.75, 0.75 + strength], [1, 1]);
}

function look(key: string, cat: Look['cat'], en: string, ar: string, grade: Look['grade']): Look {
  return { key, cat, en, ar, grade };
}

export const LOOKS: Look[] = [
  look('teal-orange', 'cinematic', 'Teal & Orange', 'تيل وأورانج', {
    saturation: 0.08,
    contrast: 0.16,
    wheels: wheels({ lift: [195, 0.45], gain: [28, 0.4] }),
  }),
  look('cinema', 'cinematic', 'Cinema', 'سينمائي', {
    saturation: -0.1,
    contrast: 0.2,
    highlights: -0.2,
    shadows: 0.08,
    wheels: wheels({ lift: [200, 0.25], gain: [40, 0.2] }),
  }),
  look('blockbuster', 'cinematic', 'Blockbuster', 'أكشن', {
    saturation: 0.12,
    contrast: 0.28,
    highlights: -0.1,
    blacks: -0.1,
    wheels: wheels({ lift: [200, 0.6], gamma: [30, 0.12], gain: [32, 0.5] }),
    hsl: hsl({ orange: { s: 0.2 }, green: { s: -0.35 }, aqua: { s: 0.15 } }),
  }),
  look('cool-night', 'cinematic', 'Cool Night', 'ليل بارد', {
    temp: -0.35,
    saturation: -0.12,
    exposure: -0.12,
    contrast: 0.18,
    wheels: wheels({ lift: [230, 0.3] }),
  }),
  look('moody-green', 'cinematic', 'Moody Green', 'أخضر غامق', {
    tint: -0.14,
    saturation: -0.18,
    contrast: 0.22,
    blacks: -0.1,
    wheels: wheels({ lift: [150, 0.3], gain: [45, 0.15] }),
  }),
  look('thriller', 'cinematic', 'Thriller', 'تشويق', {
    temp: -0.12,
    tint: -0.1,
    saturation: -0.3,
    contrast: 0.3,
    highlights: -0.15,
    blacks: -0.16,
    wheels: wheels({ lift: [175, 0.35], gamma: [165, 0.1] }),
  }),
  look('desert', 'cinematic', 'Desert', 'صحراء', {
    temp: 0.3,
    tint: 0.04,
    saturation: -0.14,
    contrast: 0.18,
    highlights: -0.18,
    wheels: wheels({ lift: [250, 0.15], gamma: [55, 0.2], gain: [50, 0.25] }),
    hsl: hsl({ green: { h: -0.15, s: -0.3 }, blue: { s: -0.4 } }),
  }),
  look('steel', 'cinematic', 'Blue Steel', 'حديد أزرق', {
    temp: -0.2,
    saturation: -0.35,
    contrast: 0.26,
    whites: 0.06,
    wheels: wheels({ lift: [220, 0.4], gamma: [215, 0.12] }),
  }),
  look('sunset-drama', 'cinematic', 'Sunset Drama', 'غروب درامي', {
    temp: 0.22,
    tint: 0.1,
    vibrance: 0.2,
    contrast: 0.24,
    highlights: -0.25,
    wheels: wheels({ lift: [265, 0.35], gain: [25, 0.45] }),
  }),
  look('dark-moody', 'cinematic', 'Dark & Moody', 'غامق وهادي', {
    saturation: -0.26,
    exposure: -0.14,
    contrast: 0.2,
    highlights: -0.2,
    shadows: -0.12,
    fade: 0.1,
    wheels: wheels({ lift: [210, 0.2], gain: [40, 0.12] }),
  }),
  look('bleach', 'cinematic', 'Bleach Bypass', 'بليتش', { saturation: -0.48, contrast: 0.36, highlights: -0.1 }),
  look('warm-film', 'warm', 'Warm Film', 'فيلم دافي', {
    temp: 0.28,
    saturation: -0.06,
    contrast: 0.1,
    highlights: -0.22,
    fade: 0.16,
  }),
  look('golden', 'warm', 'Golden Hour', 'الساعة الذهبية', {
    temp: 0.42,
    tint: 0.06,
    saturation: 0.12,
    vibrance: 0.15,
    highlights: -0.12,
  }),
  look('honey', 'warm', 'Honey', 'عسلي', {
    temp: 0.24,
    vibrance: 0.12,
    contrast: 0.08,
    shadows: 0.1,
    wheels: wheels({ gamma: [45, 0.18], gain: [50, 0.2] }),
    hsl: hsl({ orange: { s: 0.1 }, yellow: { h: -0.1, s: 0.15 } }),
  }),
  look('amber', 'warm', 'Amber', 'كهرماني', {
    temp: 0.36,
    tint: 0.08,
    saturation: -0.08,
    contrast: 0.2,
    blacks: -0.06,
    wheels: wheels({ lift: [20, 0.2], gain: [40, 0.3] }),
  }),
  look('cozy', 'warm', 'Cozy', 'دفا البيت', {
    temp: 0.2,
    saturation: -0.04,
    exposure: 0.04,
    contrast: -0.06,
    highlights: -0.14,
    shadows: 0.14,
    fade: 0.14,
  }),
  look('autumn', 'warm', 'Autumn', 'خريف', {
    temp: 0.16,
    vibrance: 0.1,
    contrast: 0.14,
    hsl: hsl({ orange: { s: 0.2 }, yellow: { h: -0.35, s: 0.15 }, green: { h: -0.6, s: -0.1 }, blue: { s: -0.25 } }),
  }),
  look('tan', 'warm', 'Bronze', 'برونزي', {
    temp: 0.14,
    saturation: 0.06,
    contrast: 0.16,
    wheels: wheels({ lift: [220, 0.12] }),
    hsl: hsl({ red: { s: 0.08 }, orange: { s: 0.22, l: -0.12 } }),
  }),
  look('arctic', 'cool', 'Arctic', 'قطبي', {
    temp: -0.4,
    tint: -0.03,
    saturation: -0.16,
    exposure: 0.06,
    contrast: 0.1,
    whites: 0.08,
  }),
  look('winter', 'cool', 'Winter', 'شتا', {
    temp: -0.22,
    saturation: -0.24,
    contrast: 0.06,
    shadows: 0.1,
    fade: 0.12,
    wheels: wheels({ lift: [225, 0.2] }),
  }),
  look('ocean', 'cool', 'Ocean', 'بحر', {
    temp: -0.12,
    vibrance: 0.18,
    contrast: 0.14,
    hsl: hsl({ orange: { s: 0.1 }, aqua: { s: 0.3 }, blue: { h: -0.12, s: 0.3 } }),
  }),
  look('mint', 'cool', 'Mint', 'نعناع', {
    temp: -0.08,
    tint: -0.16,
    saturation: -0.1,
    contrast: 0.04,
    fade: 0.14,
    wheels: wheels({ lift: [165, 0.25], gain: [150, 0.08] }),
  }),
  look('moonlight', 'cool', 'Moonlight', 'ضوء القمر', {
    temp: -0.5,
    saturation: -0.3,
    exposure: -0.2,
    contrast: 0.22,
    blacks: -0.1,
    wheels: wheels({ lift: [235, 0.4], gamma: [225, 0.15] }),
  }),
  look('vintage', 'film', 'Vintage', 'قديم', { temp: 0.2, tint: 0.05, saturation: -0.22, contrast: -0.05, fade: 0.28 }),
  look('matte', 'film', 'Matte', 'مات', { saturation: -0.1, contrast: -0.08, shadows: 0.15, fade: 0.38 }),
  look('pastel', 'film', 'Pastel', 'باستيل', {
    temp: 0.05,
    saturation: -0.16,
    exposure: 0.1,
    contrast: -0.2,
    fade: 0.2,
  }),
  look('print', 'film', 'Print Film', 'فيلم سينما', {
    saturation: -0.06,
    contrast: 0.12,
    highlights: -0.24,
    shadows: 0.06,
    curves: curves({
      master: through([0, 0.03], [0.2, 0.17], [0.5, 0.52], [0.8, 0.84], [1, 0.96]),
      r: through([0, 0], [0.5, 0.52], [1, 1]),
      b: through([0, 0.02], [0.5, 0.48], [1, 0.96]),
    }),
  }),
  look('seventies', 'film', 'Seventies', 'السبعينات', {
    temp: 0.26,
    tint: 0.08,
    saturation: -0.14,
    contrast: 0.06,
    fade: 0.24,
    curves: curves({ g: through([0, 0.02], [1, 0.97]), b: through([0, 0.08], [1, 0.86]) }),
  }),
  look('instant', 'film', 'Instant', 'صورة فورية', {
    tint: -0.06,
    saturation: -0.18,
    contrast: 0.1,
    fade: 0.3,
    curves: curves({ r: through([0, 0.06], [0.5, 0.52], [1, 0.97]), b: through([0, 0.1], [0.5, 0.5], [1, 0.9]) }),
  }),
  look('cross', 'film', 'Cross Process', 'كروس بروسيس', {
    saturation: 0.1,
    contrast: 0.2,
    curves: curves({ r: sCurve(0.08), g: sCurve(0.04), b: through([0, 0.12], [0.5, 0.48], [1, 0.84]) }),
  }),
  look('sepia', 'film', 'Sepia', 'سيبيا', {
    saturation: -1,
    contrast: 0.08,
    fade: 0.1,
    curves: curves({
      r: through([0, 0.04], [0.5, 0.57], [1, 1]),
      g: through([0, 0.02], [0.5, 0.5], [1, 0.96]),
      b: through([0, 0], [0.5, 0.4], [1, 0.84]),
    }),
  }),
  look('two-tone', 'film', 'Two Tone', 'لونين', {
    saturation: 0.1,
    contrast: 0.2,
    hsl: hsl({
      yellow: { h: -0.4 },
      green: { h: 0.5, s: -0.2 },
      blue: { h: -0.35 },
      purple: { h: -0.6, s: -0.3 },
      magenta: { h: 0.4 },
    }),
  }),
  look('punch', 'vivid', 'Punch', 'ألوان قوية', { saturation: 0.08, vibrance: 0.35, contrast: 0.26, blacks: -0.08 }),
  look('pop', 'vivid', 'Pop', 'بوب', {
    saturation: 0.14,
    vibrance: 0.5,
    exposure: 0.04,
    contrast: 0.16,
    brilliance: 0.2,
  }),
  look('food', 'vivid', 'Food', 'أكل', {
    temp: 0.1,
    vibrance: 0.3,
    exposure: 0.05,
    contrast: 0.14,
    hsl: hsl({ red: { s: 0.2 }, orange: { s: 0.18 }, yellow: { s: 0.15 }, green: { s: 0.2, l: 0.05 } }),
  }),
  look('travel', 'vivid', 'Travel', 'سفر', {
    vibrance: 0.28,
    contrast: 0.18,
    highlights: -0.18,
    shadows: 0.14,
    hsl: hsl({ green: { h: 0.08, s: 0.2 }, aqua: { s: 0.2 }, blue: { s: 0.3, l: -0.12 } }),
  }),
  look('neon', 'vivid', 'Neon Night', 'نيون', {
    vibrance: 0.3,
    contrast: 0.26,
    blacks: -0.12,
    wheels: wheels({ lift: [255, 0.45], gain: [320, 0.3] }),
    hsl: hsl({ aqua: { s: 0.2 }, blue: { s: 0.25 }, magenta: { s: 0.3 } }),
  }),
  look('candy', 'vivid', 'Candy', 'حلويات', {
    tint: 0.1,
    vibrance: 0.4,
    exposure: 0.08,
    contrast: -0.04,
    fade: 0.08,
    hsl: hsl({ red: { h: -0.1, s: 0.1 }, aqua: { s: 0.25 }, magenta: { s: 0.25 } }),
  }),
  look('soft-skin', 'portrait', 'Soft Skin', 'بشرة ناعمة', {
    exposure: 0.05,
    contrast: -0.08,
    highlights: -0.12,
    shadows: 0.12,
    hsl: hsl({ red: { s: -0.1, l: 0.05 }, orange: { s: -0.08, l: 0.14 } }),
  }),
  look('clean', 'portrait', 'Clean', 'نضيف', {
    vibrance: 0.14,
    exposure: 0.06,
    contrast: 0.1,
    whites: 0.06,
    blacks: -0.04,
    brilliance: 0.12,
  }),
  look('airy', 'portrait', 'Bright & Airy', 'فاتح وهادي', {
    temp: 0.06,
    saturation: -0.08,
    exposure: 0.16,
    contrast: -0.12,
    highlights: -0.1,
    shadows: 0.24,
    fade: 0.1,
  }),
  look('studio', 'portrait', 'Studio', 'ستوديو', {
    saturation: -0.04,
    contrast: 0.18,
    whites: 0.05,
    blacks: -0.08,
    wheels: wheels({ lift: [215, 0.1] }),
    hsl: hsl({ orange: { s: 0.06, l: 0.08 } }),
  }),
  look('glow', 'portrait', 'Glow', 'توهّج', {
    temp: 0.12,
    vibrance: 0.16,
    exposure: 0.08,
    contrast: 0.04,
    highlights: 0.08,
    hsl: hsl({ orange: { s: 0.1, l: 0.1 }, yellow: { s: 0.1 } }),
  }),
  look('bw', 'bw', 'Black & White', 'أبيض وأسود', { saturation: -1, contrast: 0.12 }),
  look('bw-contrast', 'bw', 'B&W Contrast', 'أبيض وأسود حاد', {
    saturation: -1,
    contrast: 0.42,
    whites: 0.1,
    blacks: -0.12,
  }),
  look('bw-soft', 'bw', 'B&W Soft', 'أبيض وأسود ناعم', { saturation: -1, contrast: -0.1, shadows: 0.12, fade: 0.26 }),
  look('bw-film', 'bw', 'B&W Film', 'فيلم أبيض وأسود', {
    saturation: -1,
    contrast: 0.1,
    highlights: -0.2,
    curves: curves({ master: through([0, 0.04], [0.22, 0.17], [0.5, 0.53], [0.8, 0.86], [1, 0.97]) }),
  }),
  look('bw-cold', 'bw', 'B&W Cold', 'أبيض وأسود بارد', {
    saturation: -1,
    contrast: 0.2,
    curves: curves({ r: through([0, 0], [0.5, 0.47], [1, 0.97]), b: through([0, 0.03], [0.5, 0.54], [1, 1]) }),
  }),
  look('bw-warm', 'bw', 'B&W Warm', 'أبيض وأسود دافي', {
    saturation: -1,
    contrast: 0.16,
    curves: curves({ r: through([0, 0.02], [0.5, 0.53], [1, 1]), b: through([0, 0], [0.5, 0.46], [1, 0.95]) }),
  }),
];
