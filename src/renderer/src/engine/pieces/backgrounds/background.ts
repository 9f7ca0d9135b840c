/** Backgrounds: patterns in two colours that fill the frame and repeat without a seam. */

import type { UiPiece } from '#shared/layers/piece.ts';
import { type BgStyle, uiStyle } from '#shared/pieces/kinds.ts';
import { bgPhase } from '#shared/pieces/timing.ts';
import type { MgKit } from '../drawing.ts';
import { dots, grid, gridGround, rays, stripes, waves } from './patterns.ts';
import { blend, fillAll, type Scene, sceneOf } from './scene.ts';
import { aurora, bokeh, flow } from './soft.ts';

type Look = {
  /** What stands still. */
  ground?: (scene: Scene) => void;
  paint: (scene: Scene) => void;
  /** The share of the frame's size at which it is painted: what is soft loses nothing. */
  detail: number;
};

const LOOKS: Record<BgStyle, Look> = {
  flow: { paint: flow, detail: 0.3 },
  aurora: { paint: aurora, detail: 0.3 },
  grid: { ground: gridGround, paint: grid, detail: 1 },
  dots: { paint: dots, detail: 1 },
  waves: { paint: waves, detail: 0.6 },
  bokeh: { paint: bokeh, detail: 0.3 },
  stripes: { paint: stripes, detail: 1 },
  rays: { paint: rays, detail: 0.6 },
};

function lookOf(piece: UiPiece): Look | null {
  const style = uiStyle(piece) ?? '';
  return Object.hasOwn(LOOKS, style) ? LOOKS[style as BgStyle] : null;
}

export function bgScale(piece: UiPiece): number {
  return lookOf(piece)?.detail ?? 1;
}

export function drawBgGround(k: MgKit): void {
  const look = lookOf(k.piece);
  if (!look) return;
  const scene = sceneOf(k, 0);
  const { a, isLight, isClear } = scene;
  if (!isClear) fillAll(scene, blend(a, isLight ? '#ffffff' : '#05060a', 0.9));
  look.ground?.(scene);
}

export function drawBg(k: MgKit): void {
  const look = lookOf(k.piece);
  if (!look) return;
  k.ctx.save();
  look.paint(sceneOf(k, bgPhase(k.piece, k.local)));
  k.ctx.restore();
}
