/** What every background is painted with, and the paint they share. */

import { scratchSurface } from '../../drawing/surface.ts';
import { alpha, type MgKit, mix, rgbTextToHex, secondColor } from '../drawing.ts';

export type BackgroundScene = {
  ctx: CanvasRenderingContext2D;
  W: number;
  H: number;
  /** The longer side, and the shorter. */
  long: number;
  short: number;
  /** The piece's two colours, as "#rrggbb". */
  a: string;
  b: string;
  isLight: boolean;
  /** What lies below is seen: there is no ground. */
  isClear: boolean;
  /** How far the round is, 0 to 1, and as an angle. Every motion takes whole turns or whole steps of its pattern. */
  phase: number;
  turn: number;
};

export function backgroundScene({ ctx, W, H, piece }: MgKit, phase: number): BackgroundScene {
  return {
    ...{ ctx, W, H, phase, turn: 2 * Math.PI * phase },
    long: Math.max(W, H),
    short: Math.min(W, H),
    a: piece.accent,
    b: secondColor(piece),
    isLight: piece.theme === 'light',
    isClear: piece.theme === 'glass',
  };
}

/** As `mix`, to be mixed again or made clear. */
export function mixHex(from: string, to: string, share: number): string {
  return rgbTextToHex(mix(from, to, share));
}

/** Light adds up on a dark ground; on a light one it would only get white. */
export function addLight({ ctx, isLight }: BackgroundScene): void {
  if (!isLight) ctx.globalCompositeOperation = 'lighter';
}

type Stop = [at: number, color: string, opacity: number];

export function addStops(gradient: CanvasGradient, stops: Stop[]): CanvasGradient {
  for (const [at, color, opacity] of stops) gradient.addColorStop(at, alpha(color, opacity));
  return gradient;
}

/** From the height `top` down to `bottom`. */
export function downGradient({ ctx }: BackgroundScene, top: number, bottom: number, stops: Stop[]): CanvasGradient {
  return addStops(ctx.createLinearGradient(0, top, 0, bottom), stops);
}

/** From a point out to the radius. */
export function radialGradient(
  { ctx }: BackgroundScene,
  x: number,
  y: number,
  radius: number,
  stops: Stop[],
): CanvasGradient {
  return addStops(ctx.createRadialGradient(x, y, 0, x, y, radius), stops);
}

export function fillAll({ ctx, W, H }: BackgroundScene, fill: string | CanvasGradient): void {
  ctx.fillStyle = fill;
  ctx.fillRect(0, 0, W, H);
}

/** What is blurred over this many pixels can be enlarged without a trace. */
const FINE_BLUR = 2;

/**
 * Lays over the scene what `paint` draws, blurred with a deviation of `spread` pixels. It is drawn as small as its blur
 * allows, which saves most of the time, and reaches beyond the frame, whose edges would be darker otherwise.
 */
export function layBlurred(scene: BackgroundScene, spread: number, paint: (small: BackgroundScene) => void): void {
  const { ctx, W, H } = scene;
  const k = Math.min(1, FINE_BLUR / spread);
  const beyond = 3 * spread;
  const size = { width: Math.ceil(k * (W + 2 * beyond)), height: Math.ceil(k * (H + 2 * beyond)) };
  const small = scratchSurface('glow', size);
  small.save();
  small.scale(k, k);
  small.translate(beyond, beyond);
  small.filter = `blur(${(spread * k).toFixed(2)}px)`;
  paint({ ...scene, ctx: small });
  small.restore();
  ctx.drawImage(small.canvas, -beyond, -beyond, size.width / k, size.height / k);
}
