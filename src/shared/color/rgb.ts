/** Colours as numbers: channels from 0 to 1, red, green, blue. */

export type Rgb = [r: number, g: number, b: number];

export function clamp01(value: number): number {
  return Math.min(1, Math.max(0, value));
}

/** Reads "#rrggbb"; what is missing at the end counts as zeros, and what can't be read is black. */
export function hexRgb01(hex: string): Rgb {
  const packed = Number.parseInt(hex.replace('#', '').slice(0, 6).padEnd(6, '0'), 16) || 0;
  return [((packed >> 16) & 255) / 255, ((packed >> 8) & 255) / 255, (packed & 255) / 255];
}

export function rgbHex(r: number, g: number, b: number): string {
  const byte = (channel: number) =>
    Math.round(clamp01(channel) * 255)
      .toString(16)
      .padStart(2, '0');
  return `#${byte(r)}${byte(g)}${byte(b)}`;
}

export function luma(r: number, g: number, b: number): number {
  return 0.2126 * r + 0.7152 * g + 0.0722 * b;
}

/** The colour part of a pixel without its brightness (BT.709). The shaders measure with the same weights. */
export function cbcr(r: number, g: number, b: number): [cb: number, cr: number] {
  return [-0.1146 * r - 0.3854 * g + 0.5 * b, 0.5 * r - 0.4542 * g - 0.0458 * b];
}
