/** Where the volume line of a clip and the knobs of its fades stand on its block. */

import { hasSound } from '#shared/motion/clipTime.ts';
import { keyToTimeline, volumeLine } from '#shared/motion/keyframes.ts';
import { clamp } from '#shared/numbers.ts';
import type { Asset, Clip } from '#shared/project.ts';
import { volumeToY } from '#window/state/store.ts';

/** Room above and below the line, in pixels. */
const PAD = 3;
/** A fade's knob stands at least this far from its edge, in pixels, and this far from the top. */
export const KNOB_ROOM = 8;
export const KNOB_Y = 7;
/** How near a press must come to take hold of something, in pixels. */
const REACH = 5;

/** Narrower clips show no volume, in pixels. */
const LINE_ROOM = 24;

/** Whether a clip shows its volume on a block of that width. */
export function showsVolume(clip: Clip, asset: Asset | undefined, width: number): boolean {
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

/** What a press can take hold of: the volume line, one of its points, or the knob of a fade. */
export type SoundPart = { on: 'line' } | { on: 'point'; index: number } | { on: 'knob'; side: 'in' | 'out' };

type Point = readonly [x: number, y: number];

function distance([x, y]: Point, [ax, ay]: Point, [bx, by]: Point = [ax, ay]): number {
  const [w, h] = [bx - ax, by - ay];
  const along = clamp(((x - ax) * w + (y - ay) * h) / (w * w + h * h || 1), 0, 1);
  return Math.hypot(ax + along * w - x, ay + along * h - y);
}

/** What lies at a place of a clip's block, in pixels from its top left corner. */
export function soundPartAt(
  clip: Clip,
  place: Point,
  { width, height }: Pick<DOMRect, 'width' | 'height'>,
): SoundPart | null {
  const pps = width / clip.duration;
  const { fadeIn, fadeOut, start, keys } = clip;
  const side = (['in', 'out'] as const).find((one) => {
    const fade = one === 'in' ? fadeIn : fadeOut;
    return distance(place, [knobX(one, fade * pps, width), KNOB_Y]) <= REACH;
  });
  if (side) return { on: 'knob', side };

  const points = (keys?.volume ?? []).map(
    ({ t, v }): Point => [(keyToTimeline(clip, t) - start) * pps, lineY(v, height)],
  );
  const index = points.findIndex((point) => distance(place, point) <= REACH);
  if (index >= 0) return { on: 'point', index };

  const line = soundLine(clip, height).map(([t, y]): Point => [t * pps, y]);
  return line.some((point, at) => distance(place, point, line[at + 1]) <= REACH) ? { on: 'line' } : null;
}
