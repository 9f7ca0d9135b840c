/** Colour keys: selecting pixels by hue, saturation and luma. */

import type { SkinTone } from '../media.ts';
import { clamp, clamp01 } from '../numbers.ts';
import type { ColorKey } from './grade.ts';
import { luma, type Rgb } from './rgb.ts';

/** Hue as a fraction of a turn, saturation and luma. The shader measures pixels in the same way. */
export function keyCoords(r: number, g: number, b: number): { h: number; s: number; l: number } {
  const max = Math.max(r, g, b);
  const chroma = max - Math.min(r, g, b);
  return { h: hueOf(r, g, b, max, chroma), s: max > 1e-6 ? chroma / max : 0, l: luma(r, g, b) };
}

function hueOf(r: number, g: number, b: number, max: number, chroma: number): number {
  if (chroma <= 1e-6) return 0;
  if (max === r) return (((g - b) / chroma + 6) % 6) / 6;
  if (max === g) return ((b - r) / chroma + 2) / 6;
  return ((r - g) / chroma + 4) / 6;
}

/** The key that selects colours like the picked ones: a click gives one or two, a drag more. */
export function keyFromSamples(samples: Rgb[], soft = 0.35): ColorKey {
  const coords = samples.map(([r, g, b]) => keyCoords(r, g, b));
  const sats = coords.map(({ s }) => s);
  const lums = coords.map(({ l }) => l);
  const satLow = Math.min(...sats);
  const satHigh = Math.max(...sats);
  const lumLow = Math.min(...lums);
  const lumHigh = Math.max(...lums);

  const onlyGreys = satHigh < 0.1;
  if (onlyGreys) {
    return {
      on: true,
      hue: 0,
      hueWidth: 0.5,
      satMin: 0,
      satMax: clamp01(satHigh + 0.12),
      lumMin: clamp01(lumLow - 0.1),
      lumMax: clamp01(lumHigh + 0.1),
      soft,
    };
  }

  let x = 0;
  let y = 0;
  for (const { h, s } of coords) {
    x += Math.cos(2 * Math.PI * h) * s;
    y += Math.sin(2 * Math.PI * h) * s;
  }
  const hue = (Math.atan2(y, x) / (2 * Math.PI) + 1) % 1;
  const spread = Math.max(0, ...coords.filter(({ s }) => s >= 0.08).map(({ h }) => hueDistance(h, hue)));
  const click = samples.length < 3;
  return {
    on: true,
    hue,
    hueWidth: Math.min(0.25, spread + 0.035),
    satMin: clamp01(click ? Math.max(0.08, satLow * 0.45) : Math.max(0.05, satLow - 0.12)),
    satMax: 1,
    lumMin: click ? 0 : clamp01(lumLow - 0.2),
    lumMax: click ? 1 : clamp01(lumHigh + 0.2),
    soft,
  };
}

export function hueDistance(a: number, b: number): number {
  const apart = Math.abs(a - b);
  return Math.min(apart, 1 - apart);
}

/** The key that selects the skin whose tone was measured on the faces of a clip. */
export function skinKey(tone: SkinTone): ColorKey {
  return {
    on: true,
    hue: tone.hue,
    hueWidth: clamp(tone.hueSpread + 0.015, 0.03, 0.1),
    satMin: Math.max(0.1, tone.satLow - 0.02),
    satMax: clamp01(tone.satHigh + 0.22),
    lumMin: Math.max(0.04, tone.lumLow - 0.1),
    lumMax: clamp01(tone.lumHigh + 0.2),
    // On a neck, skin fades into shadow: a harder edge would show there as a torn line.
    soft: 0.6,
  };
}
