/** Motion tracks: what to track, the name that describes it, and reading a track's samples. */

import { countWhile } from '../binarySearch.ts';

/** Places and sizes are shares of the picture, y downwards; `t` is the footage second at which the subject was picked. */
export type TrackSpec =
  | { mode: 'camera'; t: number }
  /** The face nearest to a point: its box, or its landmarks. */
  | { mode: 'face' | 'marks'; x: number; y: number; t: number }
  | { mode: 'box'; x: number; y: number; w: number; h: number; t: number }
  /** Four corners as x and y pairs. */
  | { mode: 'quad'; pts: number[]; t: number };

export type TrackRequest = { input: string; spec: TrackSpec; start?: number; end?: number };

export type TrackData = {
  /** The footage seconds that were tracked. */
  start: number;
  end: number;
  /**
   * Rows in ascending time: footage second, centre x and y, width, height, and 0 where the subject was not seen.
   * "quad" rows go on with the four corners, "marks" rows with the parts of the face.
   */
  samples: number[][];
};

/** A file has one camera, so its track needs no place or time. */
export const CAMERA_TRACK = 'camera@0';

function placesOf(spec: Exclude<TrackSpec, { mode: 'camera' }>): number[] {
  if (spec.mode === 'quad') return spec.pts;
  if (spec.mode === 'box') return [spec.x, spec.y, spec.w, spec.h];
  return [spec.x, spec.y];
}

/** The name holds all that is needed to make the track again. Projects and track files are keyed by it. */
export function trackName(spec: TrackSpec): string {
  if (spec.mode === 'camera') return CAMERA_TRACK;
  const places = placesOf(spec).map((place) => place.toFixed(3));
  return `${spec.mode}@${places.join(',')},${spec.t.toFixed(2)}`;
}

export function parseTrack(name: string): TrackSpec | null {
  const [mode, rest = ''] = name.split('@');
  if (mode === 'camera') return { mode, t: 0 };
  const n = rest.split(',').map((part) => (part === '' ? Number.NaN : Number(part)));
  if (!n.every(Number.isFinite)) return null;
  if ((mode === 'face' || mode === 'marks') && n.length === 3) return { mode, x: n[0]!, y: n[1]!, t: n[2]! };
  if (mode === 'box' && n.length === 5) return { mode, x: n[0]!, y: n[1]!, w: n[2]!, h: n[3]!, t: n[4]! };
  if (mode === 'quad' && n.length === 9) return { mode, pts: n.slice(0, 8), t: n[8]! };
  return null;
}

/** The place among the samples that belongs to `t`; its fraction is the way to the next row. */
function placeOf(samples: number[][], t: number): number {
  const last = samples.length - 1;
  if (t <= samples[0]![0]!) return 0;
  if (t >= samples[last]![0]!) return last;
  const next = countWhile(samples, (row) => row[0]! <= t);
  const from = samples[next - 1]![0]!;
  return next - 1 + (t - from) / (samples[next]![0]! - from);
}

/** Every number of the track at footage second `t`: straight lines between the rows, held at both ends. */
export function sampleRow({ samples }: TrackData, t: number): number[] {
  if (!samples.length) return [];
  const place = placeOf(samples, t);
  const index = Math.floor(place);
  const next = samples[index + 1] ?? [];
  return samples[index]!.map((value, i) => value + ((next[i] ?? value) - value) * (place - index));
}

/** The subject's box at footage second `t`, in shares of the picture. */
export function sampleTrack(track: TrackData, t: number): { x: number; y: number; w: number; h: number } {
  const [, x = 0.5, y = 0.5, w = 0.2, h = 0.2] = sampleRow(track, t);
  return { x, y, w, h };
}
