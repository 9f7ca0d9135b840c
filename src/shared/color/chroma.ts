/** Keying a coloured screen out of a picture. */

import { clamp01 } from '../numbers.ts';
import { cbcr, hexRgb01 } from './rgb.ts';

export type ChromaKey = { color: string; strength: number; soft: number; spill: number };

export const CHROMA_GREEN = '#22b14c';
export const CHROMA_BLUE = '#1f4fd6';

export const DEFAULT_CHROMA: ChromaKey = { color: CHROMA_GREEN, strength: 0.4, soft: 0.3, spill: 0.6 };

/** What the shader keys a screen out with. */
export type ChromaParams = {
  /** The channel in which the screen's colour stands out: 0 red, 1 green, 2 blue, -1 none. */
  dom: number;
  cb: number;
  cr: number;
  /** Colours nearer than this are removed. */
  tol: number;
  /** Beyond `tol`, the distance over which the edge fades. */
  soft: number;
  spill: number;
};

export function chromaParams(key: ChromaKey): ChromaParams {
  const rgb = hexRgb01(key.color);
  const [cb, cr] = cbcr(...rgb);
  const top = Math.max(...rgb);
  const channel = rgb.indexOf(top);
  const next = Math.max(...rgb.filter((_, i) => i !== channel));
  return {
    dom: top - next > 0.08 ? channel : -1,
    cb,
    cr,
    tol: 0.02 + 0.28 * clamp01(key.strength),
    soft: 0.005 + 0.2 * clamp01(key.soft),
    spill: clamp01(key.spill),
  };
}
