/** Where the volume line of a clip and the knobs of its fades stand on its block. */

import { hasSound } from '#shared/motion/clipTime.ts';
import { volumeLine } from '#shared/motion/keyframes.ts';
import type { Asset, Clip } from '#shared/project.ts';
import { volumeToY } from '#window/state/store.ts';

/** Room above and below the line, in pixels. */
const PAD = 3;
/** A fade's knob stands at least this far from its edge, in pixels. */
export const KNOB_ROOM = 8;

/** Narrower clips show no volume, in pixels. */
const LINE_ROOM = 24;

/** Whether a clip shows its volume on a block of that width. */
export function isHeard(clip: Clip, asset: Asset | undefined, width: number): boolean {
  return width >= LINE_ROOM && hasSound(clip, asset);
}

/** How far the line can move up and down, in pixels. */
export function lineSpan(height: number): number {
  return height - 2 * PAD;
}

export function lineY(volume: number, height: number): number {
  return PAD + volumeToY(volume) * lineSpan(height);
}

/** The line's corners: seconds from the clip's start, and pixels from its top. */
export function soundLine(clip: Clip, height: number): [t: number, y: number][] {
  const line: [number, number][] = clip.keys?.volume?.length
    ? volumeLine(clip)
    : [0, clip.duration].map((t) => [t, clip.volume]);
  return line.map(([t, volume]) => [t, lineY(volume, height)]);
}

/** The place of a fade's knob; the two never meet. */
export function knobX(side: 'in' | 'out', fade: number, width: number): number {
  const beside = Math.max(KNOB_ROOM, Math.min(width / 2 - 4, fade));
  return side === 'in' ? beside : width - beside;
}
