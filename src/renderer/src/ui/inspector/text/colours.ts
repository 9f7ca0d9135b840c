/**
 * Converts between the CSS colours of a text style, which may have an alpha, and the "#rrggbb" of the colour picker.
 */

import { rgbHex } from '#shared/color/rgb.ts';

const FUNCTION = /^rgba?\(\s*([\d.]+)[\s,]+([\d.]+)[\s,]+([\d.]+)(?:[\s,/]+([\d.]+))?\s*\)$/;

/** The "#rrggbb" of a CSS colour, without its alpha. */
export function hexOf(color: string, fallback = '#ffffff'): string {
  if (/^#[\da-f]{6}$/i.test(color)) return color;
  const [r, g, b] = FUNCTION.exec(color)?.slice(1).map(Number) ?? [];
  return r === undefined || g === undefined || b === undefined ? fallback : rgbHex(r / 255, g / 255, b / 255);
}

/** The picked "#rrggbb" with the alpha of the colour before it. */
export function keepAlpha(before: string, picked: string): string {
  const alpha = Number(FUNCTION.exec(before)?.[4] ?? 1);
  if (alpha >= 1) return picked;
  const packed = Number.parseInt(picked.slice(1), 16);
  return `rgba(${packed >> 16},${(packed >> 8) & 255},${packed & 255},${alpha})`;
}
