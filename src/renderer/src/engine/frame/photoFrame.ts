/** Draws the photo frame of a picture: the paper behind it, and the border in front. `photoFrame/` paints them. */

import type { Clip } from '#shared/project.ts';
import { draw, type LayerDraw } from '../gl/passes/layer.ts';
import { frameTextures } from '../photoFrame/frameTextures.ts';
import type { ClipLayer, Frame } from './frame.ts';

/** The frame isn't mirrored with its picture, since it can have words on it. */
function drawSide(side: 'back' | 'front', { comp, keep }: Frame, clip: Clip, own: LayerDraw, layer: ClipLayer): void {
  const paper = frameTextures(comp, clip, layer.width, layer.height, keep);
  if (!paper) return;
  const { x, y, scale, rotation, opacity, reveal } = own;
  const width = (paper.width * own.width) / layer.width;
  draw(comp, { key: paper[side], width, height: paper.height, x, y, scale, rotation, opacity, reveal });
}

export function drawFrameBack(frame: Frame, clip: Clip, own: LayerDraw, layer: ClipLayer): void {
  drawSide('back', frame, clip, own, layer);
}

export function drawFrameFront(frame: Frame, clip: Clip, own: LayerDraw, layer: ClipLayer): void {
  drawSide('front', frame, clip, own, layer);
}
