/** How every value that can have keyframes is shown, and set as it is shown. */

import { produce } from 'immer';
import type { MaskKeyProp } from '#shared/layers/mask.ts';
import { seenAt } from '#shared/motion/clipTime.ts';
import { EXTRA, EXTRA_PROPS, type SliderRange } from '#shared/motion/extraProps.ts';
import { type KeyPath, parseMaskPath } from '#shared/motion/keyPaths.ts';
import type { Clip, Project } from '#shared/project.ts';
import { preview } from '#window/engine/preview.ts';
import type { TextKey } from '#window/i18n/index.ts';
import { get, propNow, seenTime, setPropValue } from '#window/state/store.ts';

export type KeyRow = {
  prop: KeyPath;
  label: TextKey;
  /** The factor from the stored value to the shown one. All that follows is in shown units. */
  scale: number;
  step: number;
  digits: number;
  unit?: string;
  min?: number;
  max?: number;
  slider?: SliderRange;
  colour?: true;
  /** Added to the shown value: places are stored from the middle, and shown from an edge. */
  more?: (project: Project, clip: Clip, t: number) => number;
};

function layerSize(project: Project, clip: Clip, t: number) {
  return preview.layerSize(project, seenAt(clip, t));
}

const PLACE = { scale: 1, step: 1, digits: 1 };
const SHARE = { scale: 100, step: 0.5, digits: 1, unit: '%' };
const SIZE = { ...SHARE, min: 1, slider: { min: 1, max: 400, step: 0.1, hardMax: 2000 } };
const ANGLE = { scale: 1, step: 0.5, digits: 1, unit: '°', slider: { min: -180, max: 180 } };

/** How a clip stands, shows and sounds. */
export const ROWS: readonly KeyRow[] = [
  { prop: 'x', label: 'kfX', ...PLACE, more: ({ width }) => width / 2 },
  { prop: 'y', label: 'kfY', ...PLACE, more: ({ height }) => height / 2 },
  { prop: 'scale', label: 'kfScale', ...SIZE },
  { prop: 'scaleW', label: 'kfScaleW', ...SIZE },
  { prop: 'rotation', label: 'kfRotation', ...ANGLE, slider: { ...ANGLE.slider, step: 0.1, hardMax: 3600 } },
  { prop: 'opacity', label: 'kfOpacity', ...SHARE, digits: 0, min: 0, max: 100 },
  { prop: 'ax', label: 'kfAx', ...PLACE, more: (...seen) => layerSize(...seen).width / 2 },
  { prop: 'ay', label: 'kfAy', ...PLACE, more: (...seen) => layerSize(...seen).height / 2 },
  { prop: 'volume', label: 'kfVolume', ...SHARE, step: 1, digits: 0, min: 0, slider: { min: 0, max: 200 } },
];

const MASK_LABEL: Record<MaskKeyProp, TextKey> = {
  x: 'kfMaskX',
  y: 'kfMaskY',
  w: 'kfMaskW',
  h: 'kfMaskH',
  rotation: 'kfRotation',
  feather: 'kfMaskFeather',
};

const EXTRA_ROWS = EXTRA_PROPS.map(
  ({ id, label, scale, step, digits, unit, slider, colour }): KeyRow => ({
    prop: id,
    label,
    scale,
    step: step * scale,
    digits,
    unit,
    slider,
    colour,
  }),
);

const BY_PATH = new Map([...ROWS, ...EXTRA_ROWS].map((row) => [row.prop, row]));

export function keyRowOf(path: KeyPath): KeyRow {
  const masked = parseMaskPath(path);
  if (masked) return { prop: path, label: MASK_LABEL[masked.prop], ...(masked.prop === 'rotation' ? ANGLE : SHARE) };
  return BY_PATH.get(path)!;
}

/** The value that a row shows at timeline time `t`. */
export function shownValue({ prop, scale, more }: KeyRow, project: Project, clip: Clip, t: number): number {
  return propNow(clip, prop, t) * scale + (more?.(project, clip, t) ?? 0);
}

/** Sets a value of a clip from the shown one, without an undo step of its own. */
export function setShownValue({ prop, scale, more }: KeyRow, clip: Clip, shown: number): void {
  const { project, playhead } = get();
  const value = (shown - (more?.(project, clip, seenTime(clip, playhead)) ?? 0)) / scale;
  const extra = EXTRA[prop];
  // The limits of an extra property are in its setter.
  const limited = extra ? extra.get(produce(clip, (draft) => extra.set(draft, value))) : value;
  setPropValue(clip.id, prop, limited, false);
}
