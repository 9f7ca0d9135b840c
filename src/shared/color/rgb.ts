/** Colours: as text ("#rrggbb"), as one number (red in bits 16 to 23), and as channels from 0 to 1. */

import { clamp01 } from '../numbers.ts';

export type Rgb = [r: number, g: number, b: number];

/** The number of a colour's text. What is missing at the end counts as zeros, and what can't be read is black. */
export function hex(color: string): number {
  return Number.parseInt(color.replace('#', '').slice(0, 6).padEnd(6, '0'), 16) || 0;
}

export function toHex(packed: number): string {
  const whole = Math.min(0xffffff, Math.max(0, Math.round(packed)));
  return `#${whole.toString(16).padStart(6, '0')}`;
}

export function hexRgb01(color: string): Rgb {
  const packed = hex(color);
  return [((packed >> 16) & 255) / 255, ((packed >> 8) & 255) / 255, (packed & 255) / 255];
}

/** The same for what a user or an assistant typed: with or without the "#"; any other text is white. */
export function hexRgb(color: string): Rgb {
  const typed = color.trim();
  return /^#?[0-9a-f]{6}$/i.test(typed) ? hexRgb01(typed) : [1, 1, 1];
}

export function rgbHex(...channels: Rgb): string {
  return toHex(channels.reduce((packed, channel) => packed * 256 + Math.round(clamp01(channel) * 255), 0));
}

export function luma(r: number, g: number, b: number): number {
  return 0.2126 * r + 0.7152 * g + 0.0722 * b;
}

/** The chroma of a pixel (BT.709). The shaders measure with the same weights. */
export function cbcr(r: number, g: number, b: number): [cb: number, cr: number] {
  return [-0.1146 * r - 0.3854 * g + 0.5 * b, 0.5 * r - 0.4542 * g - 0.0458 * b];
}
