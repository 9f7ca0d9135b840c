/** The value graph's maths: its scales, the range that it shows, and where its curve, keyframes and handles lie. */

import { EASES, type Ease, ease, type Handle } from '#shared/motion/easing.ts';
import { handlesOf, type Keyframe, segmentEase, valueAt } from '#shared/motion/keyframes.ts';
import { secondAt, timeOfSecond } from '#shared/motion/ramp.ts';
import type { Clip } from '#shared/project.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';

export const GRAPH_HEIGHT = 210;
/** From the upper edge down to the range's highest value, and from there to its lowest, in pixels. */
const PAD = 16;
const BAND = 178;

export type ValueRange = { low: number; high: number };

export type Scales = {
  pps: number;
  x: (t: number) => number;
  y: (v: number) => number;
  value: (y: number) => number;
};

/** Converts timeline times and values to pixels in the graph's lane, and back. */
export function scales(pps: number, { low, high }: ValueRange): Scales {
  const span = Math.max(1e-6, high - low);
  return {
    pps,
    x: (t) => t * pps,
    y: (v) => PAD + (1 - (v - low) / span) * BAND,
    value: (y) => low + (1 - (y - PAD) / BAND) * span,
  };
}

/**
 * The change of value from one keyframe to the next, by which the handles between them are measured. Where there is
 * none, it is a part of the range.
 */
export function rise(a: Keyframe, b: Keyframe, { low, high }: ValueRange): number {
  const change = b.v - a.v;
  return Math.abs(change) > 1e-9 ? change : (high - low) / 4;
}

function peak(id: Ease): number {
  return Math.max(...Array.from({ length: 101 }, (_, i) => ease(id, i / 100)));
}

/** How high each named ease gets on its way to 1. */
const PEAKS: Partial<Record<Keyframe['ease'], number>> = Object.fromEntries(EASES.map((id) => [id, peak(id)]));

/** The values that a list's graph shows: those of its curve and its handles, with a margin. */
export function rangeOf(list: Keyframe[]): ValueRange {
  const first = list[0]?.v ?? 0;
  const range = { low: first, high: first };
  const include = (v: number) => {
    range.low = Math.min(range.low, v);
    range.high = Math.max(range.high, v);
  };
  list.forEach((b, i) => {
    const a = list[i - 1] ?? b;
    include(b.v);
    include(a.v + (b.v - a.v) * (PEAKS[a.ease] ?? 1));
  });
  // A curve with handles never leaves the area between them and its ends.
  list.forEach((a, i) => {
    const handles = handlesOf(list, i);
    if (!handles) return;
    const height = rise(a, list[i + 1]!, range);
    for (const [, share] of handles) include(a.v + share * height);
  });
  const margin = Math.max((range.high - range.low) * 0.12, Math.abs(range.high) * 0.02, 1);
  return { low: range.low - margin, high: range.high + margin };
}

/** Pixels between two points of the curve. */
const STEP = 2;

/** Follows the curve between two places of the lane, and calls `point` for each of its corners. */
export function traceCurve(
  clip: Clip,
  list: Keyframe[],
  { pps, x, y }: Scales,
  [from, to]: readonly [from: number, to: number],
  point: (x: number, y: number) => void,
): void {
  const placeOf = (index: number) => x(timeOfSecond(clip, list[index]!.t));
  const last = list.length - 1;
  const start = Math.max(from, Math.min(x(clip.start), placeOf(0)));
  const end = Math.min(to, Math.max(x(clipEnd(clip)), placeOf(last)));
  if (start > end) return;

  const second = (place: number) => secondAt(clip, place / pps);
  const begin = second(start);
  point(start, y(valueAt(list, begin)));
  const first = list.findLastIndex((key) => key.t <= begin);
  let next = placeOf(Math.max(0, first));
  for (let i = Math.max(0, first); i < last && next <= end; i++) {
    const a = list[i]!;
    const b = list[i + 1]!;
    const left = Math.max(start, next);
    next = placeOf(i + 1);
    const right = Math.min(end, next);
    for (let place = left; place < right; place += STEP) {
      const share = segmentEase(a, b, (second(place) - a.t) / (b.t - a.t));
      point(place, y(a.v + (b.v - a.v) * share));
    }
    // A keyframe that holds its value jumps to the next.
    if (a.ease === 'hold') point(right, y(a.v));
  }
  if (placeOf(last) < end) point(placeOf(last), y(list[last]!.v));
  point(end, y(valueAt(list, second(end))));
}

/** What can be dragged: a keyframe, by its place in its list, or the handle that leaves or arrives at it. */
export type Grip = { side: 'key' | 'out' | 'in'; index: number };

export function sameGrip(a: Grip | null, b: Grip | null): boolean {
  return a?.side === b?.side && a?.index === b?.index;
}

/** Where it lies, and the keyframe that it belongs to. */
export type GraphPart = Grip & { x: number; y: number; keyX: number; keyY: number };

/** The moment of a handle on the clip's own clock. */
export function handleTime(a: Keyframe, b: Keyframe, share: number): number {
  return a.t + share * (b.t - a.t);
}

/** A stretch narrower than this has no handles: they could not be told from its keyframes. In pixels. */
const HANDLE_ROOM = 16;

/** The keyframes and handles between two places of the lane, those on top last. */
export function partsIn(
  clip: Clip,
  list: Keyframe[],
  range: ValueRange,
  { pps, x, y }: Scales,
  [from, to]: readonly [from: number, to: number],
): GraphPart[] {
  const placeOf = (t: number) => x(timeOfSecond(clip, t));
  const start = secondAt(clip, from / pps);
  const end = secondAt(clip, to / pps);
  const keys: GraphPart[] = [];
  const handles: GraphPart[] = [];
  const first = Math.max(
    0,
    list.findLastIndex((key) => key.t < start),
  );
  let nextX = placeOf(list[first]!.t);
  for (let i = first; i < list.length; i++) {
    const a = list[i]!;
    if (a.t > end) break;
    const keyX = nextX;
    const keyY = y(a.v);
    if (a.t >= start) keys.push({ side: 'key', index: i, x: keyX, y: keyY, keyX, keyY });

    const b = list[i + 1];
    if (!b) break;
    nextX = placeOf(b.t);
    const pair = handlesOf(list, i);
    if (!pair || nextX - keyX < HANDLE_ROOM) continue;
    const height = rise(a, b, range);
    const place = ([share, change]: Handle) => ({
      x: placeOf(handleTime(a, b, share)),
      y: y(a.v + change * height),
    });
    handles.push(
      { side: 'out', index: i, ...place(pair[0]), keyX, keyY },
      { side: 'in', index: i + 1, ...place(pair[1]), keyX: nextX, keyY: y(b.v) },
    );
  }
  return [...handles, ...keys];
}

/** How far from its middle a part can be taken hold of, in pixels. */
const REACH = 9;

/** The part nearest to a place in the lane. */
export function partAt(parts: readonly GraphPart[], x: number, y: number): GraphPart | null {
  let nearest: GraphPart | null = null;
  let distance = REACH;
  for (const part of parts) {
    const away = Math.hypot(part.x - x, part.y - y);
    if (away > distance) continue;
    nearest = part;
    distance = away;
  }
  return nearest;
}
