/** What the key rows show of a clip: a row for everything that can have keyframes, in sections. */

import { MASK_KEY_PROPS } from '#shared/layers/mask.ts';
import { playsSound } from '#shared/motion/clipTime.ts';
import { EXTRA_GROUPS, EXTRA_PROPS } from '#shared/motion/extraProps.ts';
import { maskPath } from '#shared/motion/keyPaths.ts';
import type { Asset, Clip, Project } from '#shared/project.ts';
import type { TextKey } from '#window/i18n/index.ts';
import { type KeyRow, keyRowOf, ROWS } from '../../parts/controls/keyedValues.ts';

/** Heights in pixels: of the head, of a section's title, and of a property. */
export const KF_HEAD_H = 22;
export const KF_GROUP_H = 20;
export const KF_ROW_H = 24;

export type KeySection = {
  id: string;
  label: TextKey;
  /** The number of a mask, since a clip can have several. */
  number?: number;
  rows: readonly KeyRow[];
};

/** Whether a clip has a volume to set. One that is silent for now keeps its keyframes in reach. */
export function hasVolume(clip: Clip, asset: Asset | undefined): boolean {
  return !!clip.nest || (!!asset?.hasAudio && playsSound(clip));
}

function rowsFor(clip: Clip, project: Project): readonly KeyRow[] {
  const { kind, transform, keys } = clip;
  return ROWS.filter(({ prop }) => {
    if (prop === 'volume') return kind !== 'adjust' && hasVolume(clip, project.assets[clip.assetId ?? '']);
    if (kind === 'audio') return false;
    if (kind === 'adjust') return prop === 'opacity';
    return prop !== 'scaleW' || transform.uniform === false || !!keys?.scaleW?.length;
  });
}

/** Everything of a clip that can have keyframes; the first section is its motion. */
export function sectionsFor(clip: Clip, project: Project): KeySection[] {
  const extras = EXTRA_GROUPS.map((group) => ({
    id: group,
    label: `kfg_${group}` as const,
    rows: EXTRA_PROPS.filter((prop) => prop.group === group && prop.has(clip)).map(({ id }) => keyRowOf(id)),
  }));
  const masks = (clip.masks ?? []).map(({ id }, index) => ({
    id: `mask:${id}`,
    label: 'kfgMask' as const,
    number: index + 1,
    rows: MASK_KEY_PROPS.map((prop) => keyRowOf(maskPath(id, prop))),
  }));
  return [
    { id: 'motion', label: 'kfgMotion', rows: rowsFor(clip, project) },
    ...extras.filter(({ rows }) => rows.length),
    ...masks,
  ];
}
