/** The colour records that a project file holds. */

import {
  all,
  colour,
  distinct,
  flag,
  key,
  list,
  map,
  number,
  numbers,
  orNull,
  record,
  type Shape,
  text,
} from '../shape.ts';
import { FOLLOWING, MATTE } from '../tracking/records.ts';
import { type ChromaKey, DEFAULT_CHROMA } from './chroma.ts';
import {
  BASIC,
  type ColorKey,
  type ColorLayer,
  type ColorMask,
  type ColorShape,
  type CurvePoint,
  defaultGrade,
  defaultMask,
  type Grade,
  HSL_BANDS,
  type HslShift,
  type LutRef,
  type NodeGroup,
  type Wheel,
} from './grade.ts';

const LUT = record<LutRef>(
  { id: text, name: text, intensity: number, first: flag },
  {},
  { id: undefined, name: '', intensity: 1, first: false },
);
const SHIFTS = list(record<HslShift>(all(number, 'h', 's', 'l'), {}));
const WHEEL = record<Wheel>(all(number, 'x', 'y', 'm'), {});
const CURVE = list(numbers<CurvePoint>(2));
const NEUTRAL = defaultGrade();

const COLOR_KEY = record<ColorKey>(
  { on: flag, ...all(number, 'hue', 'hueWidth', 'satMin', 'satMax', 'lumMin', 'lumMax', 'soft') },
  {},
  defaultMask().key,
);
const COLOR_SHAPE = record<ColorShape>(
  { type: key, ...all(number, 'x', 'y', 'w', 'h', 'rotation', 'feather') },
  { follow: orNull(FOLLOWING) },
  defaultMask().shape,
);
const COLOR_MASK = record<ColorMask>(
  { key: COLOR_KEY, shape: COLOR_SHAPE, invert: flag },
  {
    matte: orNull(MATTE),
    from: orNull(record<NonNullable<ColorMask['from']>>({ node: key }, { invert: flag })),
  },
  defaultMask(),
);
const COLOR_LAYER = record<ColorLayer>(
  { id: key, name: text, enabled: flag, amount: number, mask: COLOR_MASK, grade: (value, lost) => GRADE(value, lost) },
  {
    group: key,
    view: flag,
    beauty: record<NonNullable<ColorLayer['beauty']>>(all(number, 'smooth', 'bright'), {}),
    match: record<NonNullable<ColorLayer['match']>>(all(text, 'ref', 'what'), {}),
  },
  { id: undefined, name: '', enabled: true, amount: 1, mask: defaultMask(), grade: NEUTRAL },
);
export const GRADE: Shape<Grade> = record<Grade>(
  {
    enabled: flag,
    ...all(number, ...BASIC),
    lut: orNull(LUT),
    hsl: (value, lost) => {
      const shifts = SHIFTS(value, lost);
      return shifts?.length === HSL_BANDS.length ? shifts : undefined;
    },
    curves: record<Grade['curves']>(all(CURVE, 'master', 'r', 'g', 'b'), {}, NEUTRAL.curves),
    wheels: record<Grade['wheels']>(all(WHEEL, 'lift', 'gamma', 'gain', 'offset'), {}, NEUTRAL.wheels),
  },
  {
    ...all(number, 'soften', 'baseAmount'),
    baseOff: flag,
    baseName: text,
    layers: distinct(COLOR_LAYER),
    groups: map(record<NodeGroup>({ kind: key }, { blend: key })),
  },
  NEUTRAL,
);

export const CHROMA = record<ChromaKey>(
  { color: colour, ...all(number, 'strength', 'soft', 'spill') },
  {},
  DEFAULT_CHROMA,
);
