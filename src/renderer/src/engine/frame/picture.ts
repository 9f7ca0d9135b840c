/**
 * Draws a clip that shows a picture, in several steps: its photo frame, the picture itself, a person in front, and so
 * on.
 */

import { chromaParams } from '#shared/color/chroma.ts';
import { traitsOf } from '#shared/layers/kind.ts';
import { wholeOf } from '#shared/layers/whole.ts';
import { revealOf } from '#shared/motion/anims.ts';
import { placed } from '#shared/motion/clipTime.ts';
import { stretchOf } from '#shared/motion/keyframes.ts';
import type { Clip } from '#shared/project.ts';
import { matteFile, matteId } from '#shared/tracking/mattes.ts';
import { type CardDraw, card } from '../gl/passes/card.ts';
import { draw, type LayerDraw } from '../gl/passes/layer.ts';
import { maskTexture } from '../masks/maskTexture.ts';
import { pinQuad } from '../tracking/pins.ts';
import type { ClipLayer, Frame } from './frame.ts';
import { drawFlash, drawPersonOver } from './person.ts';
import { drawFrameBack, drawFrameFront } from './photoFrame.ts';
import { withRetouchedFace } from './retouchedFace.ts';
import { gradeNow } from './shownGrade.ts';

/** The opacity of what is only faintly visible, for the tools. */
const GHOST = 0.3;

type PictureStep = (frame: Frame, clip: Clip, own: LayerDraw, layer: ClipLayer) => void;

/** The steps, from back to front. */
const STEPS: readonly PictureStep[] = [drawFrameBack, drawGhost, drawOwn, drawFrameFront, drawPersonOver, drawFlash];

/** Returns false while the clip has no picture. */
export function drawPicture(frame: Frame, clip: Clip, picture: ClipLayer | null): boolean {
  if (!picture) return false;
  const layer = withRetouchedFace(frame, clip, picture);
  const own = layerDraw(frame, clip, layer);
  if (drawPinned(frame, clip, layer, own)) return true;
  for (const step of STEPS) step(frame, clip, own, layer);
  frame.drawnLayers.set(clip.id, own);
  return true;
}

/** The settings of a card that shows only its picture. */
export const ONLY_PICTURE = {
  radius: 0,
  frame: 0,
  frameColor: [1, 1, 1],
  crop: [1, 1],
  shade: 1,
} satisfies Partial<CardDraw>;

/**
 * Draws a pinned clip on its surface, without its photo frame and the other steps. Returns false for a clip that isn't
 * pinned, and while the surface isn't known.
 */
function drawPinned(frame: Frame, clip: Clip, { key, width, height }: ClipLayer, { opacity }: LayerDraw): boolean {
  const corners = pinQuad(frame.project, clip, frame.t);
  if (!corners) return false;
  card(frame.comp, { ...ONLY_PICTURE, key, corners, width, height, opacity });
  drawPersonOver(frame, clip);
  return true;
}

export function layerDraw(frame: Frame, clip: Clip, { key, width, height, mattes }: ClipLayer): LayerDraw {
  const { project, t, options } = frame;
  const place = placed(project, clip, t);
  const cut = clip.cutout && mattes?.[matteId(clip.cutout)] ? clip.cutout : null;
  return {
    key,
    width: width * stretchOf(place),
    height,
    x: place.x,
    y: place.y,
    scale: place.scale,
    rotation: place.rotation,
    opacity: place.opacity * (options.faint === clip.id ? GHOST : 1),
    flipX: place.flipH,
    grade: traitsOf(clip).graded && gradeNow(frame, clip, mattes),
    mattes,
    mask: maskTexture(frame, clip, width, height),
    cut,
    cutSpill: cut && matteFile(project.assets[clip.assetId ?? ''] ?? {}, cut)?.background,
    chroma: clip.chroma && clip.assetId && options.chromaOff !== clip.id ? chromaParams(clip.chroma) : null,
    chromaView: options.chromaView === clip.id,
    reveal: revealOf(wholeOf(project, clip), t),
  };
}

function drawOwn({ comp }: Frame, _: Clip, own: LayerDraw): void {
  draw(comp, own);
}

/** While a cut-out is corrected by hand, the removed background is faintly visible. */
function drawGhost({ comp, options }: Frame, { id }: Clip, own: LayerDraw): void {
  if (options.cutGhost !== id || !own.cut) return;
  draw(comp, { ...own, cut: null, cutSpill: null, opacity: GHOST * own.opacity });
}
