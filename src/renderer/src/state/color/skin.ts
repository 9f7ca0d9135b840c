/** Smoother and brighter skin: a colour node that selects the skin of a clip's people by its tone. */

import { nanoid } from 'nanoid';
import { removeNode } from '#shared/color/changeNodes.ts';
import { type ColorLayer, type ColorMask, defaultGrade, type Grade, newColorLayer } from '#shared/color/grade.ts';
import { skinKey } from '#shared/color/keys.ts';
import { isFootage } from '#shared/layers/kind.ts';
import type { SkinTone } from '#shared/media.ts';
import { clamp01 } from '#shared/numbers.ts';
import type { Clip } from '#shared/project.ts';
import { partsOnTrack } from '#shared/timeline/clipParts.ts';
import { texts } from '#window/i18n/texts/index.ts';
import { api } from '../api.ts';
import { get, isStillOpen } from '../core.ts';
import { editEach } from '../timeline/clips.ts';
import { otherMatte } from '../tracking/mattes.ts';
import { colorOf, editColorLayer, updateColorLayer } from './grade.ts';

export type Beauty = NonNullable<ColorLayer['beauty']>;

const FIRST: Beauty = { smooth: 0.5, bright: 0.2 };

export function beautyLayer(clip: Pick<Clip, 'color'> | undefined): ColorLayer | undefined {
  return clip?.color?.layers?.find(({ beauty }) => beauty);
}

/** Writes the two amounts into a node's correction. Its other settings stay. */
export function beautyGrade(grade: Grade, smooth: number, bright: number): void {
  const light = clamp01(bright);
  // Brighter skin looks washed out unless it loses a little colour.
  Object.assign(grade, {
    soften: clamp01(smooth),
    exposure: 0.22 * light,
    shadows: 0.3 * light,
    saturation: -0.06 * light,
  });
}

/** Measures the skin on the faces that a clip shows; returns the name of the error when that fails. */
export async function measureSkin(clipId: string): Promise<SkinTone | { error: string }> {
  const { clips, assets } = get().project;
  const clip = clips[clipId];
  const asset = assets[clip?.assetId ?? ''];
  if (!clip || !asset) return { error: 'no-clip' };
  // The helper can't open every picture that the window has a copy of.
  if (asset.kind === 'image') return api.matteSkin(asset.proxyPath ?? asset.path);
  return api.matteSkin(asset.path, clip.offset, clip.offset + clip.duration * clip.speed);
}

/** Limits a selection to people's skin. Its shape stays, and so does the edge of its matte. */
export function selectSkinIn(mask: ColorMask, tone: SkinTone): void {
  mask.matte = otherMatte(mask.matte, 'person');
  mask.key = skinKey(tone);
  mask.invert = false;
}

/**
 * Makes a node select skin, unless its selection was changed while the skin was measured. Returns null, or why it
 * failed.
 */
export async function selectSkin(clipId: string, layerId: string): Promise<string | null> {
  const maskNow = () => colorOf(clipId)?.layers?.find(({ id }) => id === layerId)?.mask;
  const asked = maskNow();
  const tone = await measureSkin(clipId);
  if (maskNow() !== asked) return null;
  if ('error' in tone) return tone.error;
  updateColorLayer(clipId, layerId, ({ mask }) => selectSkinIn(mask, tone));
  return null;
}

/**
 * Improves the skin of the people in a video or picture, or changes by how much; null ends that. The first time, the
 * skin is measured. Returns null, or why it failed.
 */
export async function setBeauty(clipId: string, patch: Partial<Beauty> | null, history = true): Promise<string | null> {
  if (!canImprove(clipId)) return 'no-clip';
  // Sliders need the change at once, as long as their gesture runs.
  if (changeBeauty(clipId, patch, history) || !patch) return null;

  const { project } = get();
  const tone = await measureSkin(clipId);
  if ('error' in tone) return tone.error;
  if (!isStillOpen(project) || !canImprove(clipId)) return 'no-clip';
  // It may have been asked for twice.
  if (changeBeauty(clipId, patch, true)) return null;
  const beauty = { ...FIRST, ...patch };
  const layer = { ...newColorLayer(nanoid(8), texts(get().lang)('beautyTitle')), beauty };
  selectSkinIn(layer.mask, tone);
  beautyGrade(layer.grade, beauty.smooth, beauty.bright);
  editEach(partsOf(clipId), (part) => {
    part.color ??= defaultGrade();
    if (!beautyLayer(part)) part.color.layers = [...(part.color.layers ?? []), layer];
  });
  return null;
}

function canImprove(clipId: string): boolean {
  const clip = get().project.clips[clipId];
  return !!clip && isFootage(clip);
}

/** All that cuts have left of a recording: nobody wants half a smooth face. */
function partsOf(clipId: string): readonly Clip[] {
  const { clips } = get().project;
  const clip = clips[clipId];
  return clip ? partsOnTrack(clips, clip) : [];
}

/** False when the clip has no such node yet. */
function changeBeauty(clipId: string, patch: Partial<Beauty> | null, history: boolean): boolean {
  const { project, colorLayerId } = get();
  const node = beautyLayer(project.clips[clipId]);
  if (!node) return false;
  const change = (part: Pick<Clip, 'color'>) => {
    const layer = beautyLayer(part);
    if (!part.color || !layer) return;
    if (patch) {
      layer.beauty = { ...FIRST, ...layer.beauty, ...patch };
      beautyGrade(layer.grade, layer.beauty.smooth, layer.beauty.bright);
    } else removeNode(part.color, layer.id);
  };
  editEach(partsOf(clipId), change, history);
  if (!patch && colorLayerId === node.id) editColorLayer(null);
  return true;
}
