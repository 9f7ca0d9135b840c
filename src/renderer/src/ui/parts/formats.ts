/** The frame sizes and rates that the window offers. */

import type { Size } from '#shared/geometry.ts';
import type { TextKey } from '#window/i18n/index.ts';

export const FRAME_RATES = [24, 25, 30, 50, 60];
const MIN_SIDE = 64;
const MAX_SIDE = 8192;

export const SIZES: readonly (Size & { id: string; label: string; note: TextKey })[] = [
  { id: 'v', width: 1080, height: 1920, label: '9:16', note: 'sizeVertical' },
  { id: 'w', width: 1920, height: 1080, label: '16:9', note: 'sizeWide' },
  { id: 's', width: 1080, height: 1080, label: '1:1', note: 'sizeSquare' },
  { id: 'p', width: 1080, height: 1350, label: '4:5', note: 'sizePortrait' },
  { id: 'w4', width: 3840, height: 2160, label: '4K', note: 'sizeWide4k' },
  { id: 'v4', width: 2160, height: 3840, label: '4K 9:16', note: 'sizeVertical4k' },
];

export function isValidSide(side: number): boolean {
  return side >= MIN_SIDE && side <= MAX_SIDE;
}
