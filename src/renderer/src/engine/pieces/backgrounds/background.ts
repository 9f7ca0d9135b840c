/** Draws backgrounds: moving patterns in two colours that fill the frame and loop seamlessly. */

import type { UiPiece } from '#shared/layers/piece.ts';
import { type BgStyle, uiStyle } from '#shared/pieces/kinds.ts';
import { bgPhase } from '#shared/pieces/timing.ts';
import type { MgKit } from '../drawing.ts';
import { paintDots, paintGrid, paintGridGround, paintRays, paintStripes, paintWaves } from './patterns.ts';
import { type BackgroundScene, backgroundScene, fillAll, mixHex } from './scene.ts';
import { paintAurora, paintBokeh, paintFlow } from './soft.ts';

type Look = {
  /** Paints the part that doesn't move. */
  ground?: (scene: BackgroundScene) => void;
  paint: (scene: BackgroundScene) => void;
  /** The share of the frame's size at which it is painted. Soft patterns need fewer pixels. */
  detail: number;
};

const LOOKS: Record<BgStyle, Look> = {
  flow: { paint: paintFlow, detail: 0.3 },
  aurora: { paint: paintAurora, detail: 0.3 },
  grid: { ground: paintGridGround, paint: paintGrid, detail: 1 },
  dots: { paint: paintDots, detail: 1 },
  waves: { paint: paintWaves, detail: 0.6 },
  bokeh: { paint: paintBokeh, detail: 0.3 },
  stripes: { paint: paintStripes, detail: 1 },
  rays: { paint: paintRays, detail: 0.6 },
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
  const scene = backgroundScene(k, 0);
  const { a, isLight, isClear } = scene;
  if (!isClear) fillAll(scene, mixHex(a, isLight ? '#ffffff' : '#05060a', 0.9));
  look.ground?.(scene);
}

export function drawBg(k: MgKit): void {
  const look = lookOf(k.piece);
  if (!look) return;
  k.ctx.save();
  look.paint(backgroundScene(k, bgPhase(k.piece, k.local)));
  k.ctx.restore();
}
