/**
 * The maths of following a subject, and of holding it or the camera still: how far the picture is moved against it, and
 * the zoom that keeps the picture's edges out of the frame. Places and offsets are shares of the picture; times are footage
 * seconds.
 */

import type { Point, Size } from '../geometry.ts';
import { clamp } from '../numbers.ts';
import type { FollowLink, Lock } from './follow.ts';
import type { TrackData } from './motionTrack.ts';

export const DEFAULT_LOCK: Omit<Lock, 'track'> = { mode: 'centre', smooth: 0.35, fill: true };

/** How much larger a subject of this height makes what follows it. */
export function grown({ size, ref }: Pick<FollowLink, 'size' | 'ref'>, height: number): number {
  return size && ref > 0 ? height / ref : 1;
}

/** Half the time over which a lock averages its subject's place. */
export function smoothWindow(smooth: number): number {
  return 0.6 * clamp(smooth, 0, 1);
}

/** Half the time over which stabilising evens the camera's path out. */
export function steadyWindow(strength: number): number {
  return 0.25 + 1.25 * clamp(strength, 0, 1);
}

/** The rows of a track as columns, which are many times faster to go through. */
type Path = { times: Float64Array; x: Float64Array; y: Float64Array };

const paths = new WeakMap<TrackData, { all: Path; seen: Path }>();

function pathOf(rows: number[][]): Path {
  const path = {
    times: new Float64Array(rows.length),
    x: new Float64Array(rows.length),
    y: new Float64Array(rows.length),
  };
  for (const [i, row] of rows.entries()) {
    path.times[i] = row[0]!;
    path.x[i] = row[1]!;
    path.y[i] = row[2]!;
  }
  return path;
}

function pathsOf(data: TrackData): { all: Path; seen: Path } {
  let known = paths.get(data);
  if (!known) {
    known = { all: pathOf(data.samples), seen: pathOf(data.samples.filter((row) => row[5] !== 0)) };
    paths.set(data, known);
  }
  return known;
}

export const MIDDLE: Point = { x: 0.5, y: 0.5 };

/** The first row later than `t`. With `countWhile`, an hour-long track would take twice as long (`bench/lock.mjs`). */
function rowAfter(times: Float64Array, t: number): number {
  let low = 0;
  let high = times.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (times[middle]! > t) high = middle;
    else low = middle + 1;
  }
  return low;
}

/** On the straight line between the rows around `t`. */
function pointAt({ times, x, y }: Path, t: number): Point {
  const next = clamp(rowAfter(times, t), 1, Math.max(1, times.length - 1));
  const from = next - 1;
  const to = Math.min(next, times.length - 1);
  const share = to === from ? 0 : clamp((t - times[from]!) / (times[to]! - times[from]!), 0, 1);
  return { x: x[from]! + (x[to]! - x[from]!) * share, y: y[from]! + (y[to]! - y[from]!) * share };
}

function nearestTo({ times, x, y }: Path, t: number): Point {
  const next = rowAfter(times, t);
  const isNext = next === 0 || (next < times.length && times[next]! - t < t - times[next - 1]!);
  const at = isNext ? next : next - 1;
  return { x: x[at]!, y: y[at]! };
}

/** Windows of less than this many seconds hold one row, and average nothing. */
const MOMENT = 1 / 120;

/** How much a row counts that lies so far from the window's middle. By rounding, one at its edge can lie beyond it. */
function weightOf(away: number, half: number): number {
  return Math.max(0, 1 - Math.abs(away) / half);
}

/** The subject's place at `t`, averaged over `half` seconds to both sides where it was seen. */
export function lockPoint(data: TrackData, t: number, half: number): Point {
  const { all, seen } = pathsOf(data);
  const count = all.times.length;
  if (!count) return MIDDLE;
  // As much to both sides, or the place would lag behind at the ends.
  const window = Math.min(half, Math.max(0, t - all.times[0]!), Math.max(0, all.times[count - 1]! - t));
  if (window <= MOMENT) return pointAt(all, t);
  let weights = 0;
  let x = 0;
  let y = 0;
  for (let i = rowAfter(seen.times, t - window); seen.times[i]! < t + window; i++) {
    const weight = weightOf(seen.times[i]! - t, window);
    weights += weight;
    x += weight * seen.x[i]!;
    y += weight * seen.y[i]!;
  }
  if (weights > 0) return { x: x / weights, y: y / weights };
  return seen.times.length ? nearestTo(seen, t) : pointAt(all, t);
}

/**
 * The camera's path evened out: the straight line that fits best within `half` seconds to both sides, at `t`. Unlike an
 * average it doesn't lag behind a steady pan, nor at the ends, where there are rows on one side only.
 */
export function steadyPoint(data: TrackData, t: number, half: number): Point {
  const { times, x, y } = pathsOf(data).all;
  if (half <= MOMENT) return lockPoint(data, t, 0);
  let w = 0;
  let wt = 0;
  let wtt = 0;
  let wx = 0;
  let wy = 0;
  let wtx = 0;
  let wty = 0;
  for (let i = rowAfter(times, t - half); times[i]! < t + half; i++) {
    const dt = times[i]! - t;
    const weight = weightOf(dt, half);
    const turn = weight * dt;
    w += weight;
    wt += turn;
    wtt += turn * dt;
    wx += weight * x[i]!;
    wy += weight * y[i]!;
    wtx += turn * x[i]!;
    wty += turn * y[i]!;
  }
  if (w === 0) return lockPoint(data, t, 0);
  const spread = w * wtt - wt * wt;
  if (Math.abs(spread) < 1e-12) return { x: wx / w, y: wy / w };
  return { x: (wtt * wx - wt * wtx) / spread, y: (wtt * wy - wt * wty) / spread };
}

/** How far stabilising moves the picture at `t`. */
export function shakeOffset(data: TrackData, t: number, half: number): Point {
  const steady = steadyPoint(data, t, half);
  const shaken = lockPoint(data, t, 0);
  return { x: steady.x - shaken.x, y: steady.y - shaken.y };
}

/** The largest offset in each whole second of a track, by how the track is held. */
const offsets = new WeakMap<TrackData, Map<string, Point[]>>();

function secondsOf(data: TrackData, held: string): Point[] {
  const known = offsets.get(data) ?? new Map<string, Point[]>();
  offsets.set(data, known);
  const seconds = known.get(held) ?? [];
  known.set(held, seconds);
  return seconds;
}

/** How often in a second the path is looked at. */
const LOOKS_PER_SECOND = 30;

function widen(largest: Point, { x, y }: Point): void {
  largest.x = Math.max(largest.x, Math.abs(x));
  largest.y = Math.max(largest.y, Math.abs(y));
}

/** The largest offsets between two times. Those of whole seconds are kept: trimming a clip only measures its ends anew. */
function largestOffset(data: TrackData, held: string, from: number, to: number, offsetAt: (t: number) => Point): Point {
  const seconds = secondsOf(data, held);
  const largest = { x: 0, y: 0 };
  const first = Math.ceil(Math.max(0, from));
  const last = Math.max(first, Math.floor(to));
  for (let second = first; second < last; second++) {
    const offset = seconds[second] ?? { x: 0, y: 0 };
    if (!seconds[second])
      for (let look = 0; look < LOOKS_PER_SECOND; look++) widen(offset, offsetAt(second + look / LOOKS_PER_SECOND));
    seconds[second] = offset;
    widen(largest, offset);
  }
  for (let t = from; t < Math.min(first, to); t += 1 / LOOKS_PER_SECOND) widen(largest, offsetAt(t));
  for (let t = last; t < to; t += 1 / LOOKS_PER_SECOND) widen(largest, offsetAt(t));
  widen(largest, offsetAt(to));
  return largest;
}

/** The largest zoom, in times the scale at which the picture covers the frame. */
const MAX_FILL = 3;
/** A little more than needed, for moments that weren't looked at. */
const SPARE = 1.01;

function zoomFor(offset: Point, pic: Size, frame: Size): number {
  const across = frame.width / pic.width;
  const down = frame.height / pic.height;
  const held = Math.max(across / Math.max(0.02, 1 - 2 * offset.x), down / Math.max(0.02, 1 - 2 * offset.y));
  return Math.min(MAX_FILL * Math.max(across, down), SPARE * held);
}

/**
 * The zoom at which a picture of size `pic` fills the frame while its subject is held in the middle, or at `ref`, over
 * all that a clip shows.
 */
export function fillScale(
  data: TrackData,
  from: number,
  to: number,
  half: number,
  pic: Size,
  frame: Size,
  ref: Point | null = null,
): number {
  const { x, y } = ref ?? MIDDLE;
  const offsetAt = (t: number) => {
    const point = lockPoint(data, t, half);
    return { x: x - point.x, y: y - point.y };
  };
  return zoomFor(largestOffset(data, `${half}|${x}|${y}`, from, to, offsetAt), pic, frame);
}

/** The same for stabilising. */
export function steadyFill(data: TrackData, from: number, to: number, half: number, pic: Size, frame: Size): number {
  const offset = largestOffset(data, `${half}`, from, to, (t) => shakeOffset(data, t, half));
  return zoomFor(offset, pic, frame);
}
