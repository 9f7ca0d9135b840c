/** Soft light of any shape. */

import { scratch } from '../drawing/surface.ts';
import type { MgKit } from './drawing.ts';

/** What is blurred over this many pixels can be enlarged without a trace. */
const FINE_BLUR = 2;

/**
 * Lays over the picture what `paint` draws, blurred with a deviation of `spread` pixels. It is drawn as small as its blur
 * allows, which saves most of the time, and reaches beyond the picture, whose edges would be darker otherwise.
 */
export function blurred<Kit extends Pick<MgKit, 'ctx' | 'W' | 'H'>>(
  kit: Kit,
  spread: number,
  paint: (small: Kit) => void,
): void {
  const { ctx, W, H } = kit;
  const k = Math.min(1, FINE_BLUR / spread);
  const beyond = 3 * spread;
  const size = { width: Math.ceil(k * (W + 2 * beyond)), height: Math.ceil(k * (H + 2 * beyond)) };
  const small = scratch('glow', size);
  small.save();
  small.scale(k, k);
  small.translate(beyond, beyond);
  small.filter = `blur(${(spread * k).toFixed(2)}px)`;
  small.textRendering = 'geometricPrecision';
  paint({ ...kit, ctx: small });
  small.restore();
  ctx.drawImage(small.canvas, -beyond, -beyond, size.width / k, size.height / k);
}
