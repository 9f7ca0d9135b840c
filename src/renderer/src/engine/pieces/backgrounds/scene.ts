/** What every background gets to paint with, and the functions that they share. */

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
  /** The clips below are visible, so there is no background colour. */
  isClear: boolean;
  /**
   * The place in the loop, from 0 to 1 and as an angle. Each motion ends where it starts, so that the loop is seamless.
   */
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

/** The same as `mix`, but as "#rrggbb", which can be mixed again. */
export function mixHex(from: string, to: string, share: number): string {
  return rgbTextToHex(mix(from, to, share));
}

/** Adds light instead of covering it. Not on a light background, where everything would become white. */
export function addLight({ ctx, isLight }: BackgroundScene): void {
  if (!isLight) ctx.globalCompositeOperation = 'lighter';
}

type Stop = [at: number, color: string, opacity: number];

function addStops(gradient: CanvasGradient, stops: Stop[]): CanvasGradient {
  for (const [at, color, opacity] of stops) gradient.addColorStop(at, alpha(color, opacity));
  return gradient;
}

/** Returns a vertical gradient from the height `top` down to `bottom`. */
export function downGradient({ ctx }: BackgroundScene, top: number, bottom: number, stops: Stop[]): CanvasGradient {
  return addStops(ctx.createLinearGradient(0, top, 0, bottom), stops);
}

/** Returns a radial gradient from a point outwards. */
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

/** A picture with a blur of this many pixels can be enlarged without a visible loss. */
const FINE_BLUR = 2;

/**
 * Blurs what `paint` draws, with a standard deviation of `spread` pixels, and draws it over the scene. It is painted as
 * small as the blur allows, which is much faster, and larger than the frame, as the edges would be too dark otherwise.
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
