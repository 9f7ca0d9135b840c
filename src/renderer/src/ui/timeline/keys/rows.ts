/** What the key rows show of a clip: a row for everything that can have keyframes, in sections. */

import { produce } from 'immer';
import { MASK_KEY_PROPS, type MaskKeyProp } from '#shared/layers/mask.ts';
import { seenAt } from '#shared/motion/clipTime.ts';
import { EXTRA, EXTRA_GROUPS, EXTRA_PROPS, type ExtraProp } from '#shared/motion/extraProps.ts';
import { maskPath } from '#shared/motion/keyPaths.ts';
import type { Clip, Project } from '#shared/project.ts';
import { preview } from '#window/engine/preview.ts';
import type { TextKey } from '#window/i18n/index.ts';
import { get, propNow, seenTime, setPropValue } from '#window/state/store.ts';

/** Heights in pixels: of the head, of a section's title, and of a property. */
export const KF_HEAD_H = 22;
export const KF_GROUP_H = 20;
export const KF_ROW_H = 24;

export type KeyRow = {
  /** The key path. */
  prop: string;
  label: TextKey;
  /** From the stored value to the shown one. The step and the limits are in shown units. */
  scale: number;
  step: number;
  digits: number;
  unit?: string;
  min?: number;
  max?: number;
  colour?: true;
  /** What the shown value is more than the stored one: places are counted from an edge, not from the middle. */
  more?: (project: Project, clip: Clip, t: number) => number;
};

export type KeySection = {
  id: string;
  label: TextKey;
  /** Tells the clip's masks apart. */
  number?: number;
  rows: readonly KeyRow[];
};

function layerSize(project: Project, clip: Clip, t: number) {
  return preview.layerSize(project, seenAt(clip, t));
}

const PLACE = { scale: 1, step: 1, digits: 1 };
const SIZE = { scale: 100, step: 0.5, digits: 1, unit: '%', min: 1 };
const ANGLE = { scale: 1, step: 0.5, digits: 1, unit: '°' };

/** How a clip stands, shows and sounds. */
export const ROWS: readonly KeyRow[] = [
  { prop: 'x', label: 'kfX', ...PLACE, more: ({ width }) => width / 2 },
  { prop: 'y', label: 'kfY', ...PLACE, more: ({ height }) => height / 2 },
  { prop: 'scale', label: 'kfScale', ...SIZE },
  { prop: 'scaleW', label: 'kfScaleW', ...SIZE },
  { prop: 'rotation', label: 'kfRotation', ...ANGLE },
  { prop: 'opacity', label: 'kfOpacity', scale: 100, step: 0.5, digits: 0, unit: '%', min: 0, max: 100 },
  { prop: 'ax', label: 'kfAx', ...PLACE, more: (...seen) => layerSize(...seen).width / 2 },
  { prop: 'ay', label: 'kfAy', ...PLACE, more: (...seen) => layerSize(...seen).height / 2 },
  { prop: 'volume', label: 'kfVolume', scale: 100, step: 1, digits: 0, unit: '%', min: 0 },
];

/** Whether a clip has a volume to set. One that is silent for now keeps its keyframes in reach. */
function isHeard({ nest, kind, detached, assetId = '' }: Clip, { assets }: Project): boolean {
  if (nest) return true;
  return !!assets[assetId]?.hasAudio && (kind === 'audio' || (kind === 'video' && !detached));
}

export function rowsFor(clip: Clip, project: Project): readonly KeyRow[] {
  const { kind, transform, keys } = clip;
  const heard = isHeard(clip, project);
  return ROWS.filter(({ prop }) => {
    if (prop === 'volume') return heard && kind !== 'adjust';
    if (kind === 'audio') return false;
    if (kind === 'adjust') return prop === 'opacity';
    return prop !== 'scaleW' || transform.uniform === false || !!keys?.scaleW?.length;
  });
}

function extraRow({ id, label, scale, step, digits, unit, colour }: ExtraProp): KeyRow {
  return { prop: id, label: label as TextKey, scale, step: step * scale, digits, unit, colour };
}

const EXTRA_ROWS = EXTRA_GROUPS.map((group) => ({
  group,
  rows: EXTRA_PROPS.filter((prop) => prop.group === group).map(extraRow),
}));

const SHARE = { scale: 100, step: 0.5, digits: 1, unit: '%' };
const MASK_LABEL: Record<MaskKeyProp, TextKey> = {
  x: 'kfMaskX',
  y: 'kfMaskY',
  w: 'kfMaskW',
  h: 'kfMaskH',
  rotation: 'kfRotation',
  feather: 'kfMaskFeather',
};

/** Everything of a clip that can have keyframes; the first section is its motion. */
export function sectionsFor(clip: Clip, project: Project): KeySection[] {
  const extras = EXTRA_ROWS.map(({ group, rows }) => ({
    id: group,
    label: `kfg_${group}` as const,
    rows: rows.filter(({ prop }) => EXTRA[prop]!.has(clip)),
  }));
  const masks = (clip.masks ?? []).map(({ id }, index) => ({
    id: `mask:${id}`,
    label: 'kfgMask' as const,
    number: index + 1,
    rows: MASK_KEY_PROPS.map((prop) => ({
      prop: maskPath(id, prop),
      label: MASK_LABEL[prop],
      ...(prop === 'rotation' ? ANGLE : SHARE),
    })),
  }));
  return [
    { id: 'motion', label: 'kfgMotion', rows: rowsFor(clip, project) },
    ...extras.filter(({ rows }) => rows.length),
    ...masks,
  ];
}

/** The value that a row shows at timeline time `t`. */
export function shownValue({ prop, scale, more }: KeyRow, project: Project, clip: Clip, t: number): number {
  return propNow(clip, prop, t) * scale + (more?.(project, clip, t) ?? 0);
}

/** Gives a clip the value that was set in a row, without an undo step of its own. */
export function setShown({ prop, scale, more }: KeyRow, clip: Clip, shown: number): void {
  const { project, playhead } = get();
  const value = (shown - (more?.(project, clip, seenTime(clip, playhead)) ?? 0)) / scale;
  const extra = EXTRA[prop];
  // These know their limits only as they are set.
  const limited = extra ? extra.get(produce(clip, (draft) => extra.set(draft, value))) : value;
  setPropValue(clip.id, prop, limited, false);
}
