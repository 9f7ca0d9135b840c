/** Draws the person of a clip a second time: in front of a layer that is behind them, and as a flash in their shape. */

import { hexRgb01 } from '#shared/color/rgb.ts';
import { clipInFront, flashOn } from '#shared/layers/person.ts';
import type { Clip } from '#shared/project.ts';
import { PERSON_MATTE, PERSON_USE } from '#shared/tracking/mattes.ts';
import { draw, type LayerDraw } from '../gl/passes/layer.ts';
import type { Frame } from './frame.ts';

/** Returns the layer without its background. Returns null while the matte isn't loaded. */
function subjectOf(layer: LayerDraw): LayerDraw | null {
  if (layer.cut || layer.chroma) return layer;
  return layer.mattes?.[PERSON_MATTE] ? { ...layer, cut: PERSON_USE } : null;
}

/** For a clip that is behind a person: draws that person over it. The clip with the person has to be drawn before. */
export function drawPersonOver({ comp, project, t, drawnLayers }: Frame, clip: Clip): void {
  const front = clipInFront(project, clip, t);
  const under = front && drawnLayers.get(front.id);
  const subject = under && subjectOf(under);
  if (subject) draw(comp, { ...subject, chromaView: false });
}

/** The outline's width, as a share of the picture's height. */
const OUTLINE = 0.006;
const GLOW_OPACITY = 0.55;
/** The glow's width, in outlines. */
const GLOW_REACH = 4;

export function drawFlash({ comp, project, t, options }: Frame, clip: Clip, own: LayerDraw): void {
  const { flash } = clip;
  if (!flash || options.bypassColor || !flashOn(clip, t, project.fps)) return;
  const subject = subjectOf(own);
  if (!subject) return;
  const plain = { ...subject, grade: null, chromaView: false };
  const rgb = hexRgb01(flash.color);
  const line = flash.style === 'outline' ? OUTLINE : 0;
  if (line && flash.glow > 0) {
    const opacity = own.opacity * GLOW_OPACITY * flash.glow;
    draw(comp, { ...plain, opacity, flash: { rgb, line: line * GLOW_REACH } });
  }
  draw(comp, { ...plain, flash: { rgb, line } });
}
