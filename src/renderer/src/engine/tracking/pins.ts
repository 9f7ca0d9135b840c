/**
 * For clips that are pinned to a surface in a video: finds its corners from the motion track and the corrections by
 * hand.
 */

import type { Point } from '#shared/geometry.ts';
import type { CardCorners } from '#shared/layers/carousel.ts';
import { placed } from '#shared/motion/clipTime.ts';
import { keyTime } from '#shared/motion/keyframes.ts';
import type { Clip, Project } from '#shared/project.ts';
import { footageClipAt } from '#shared/timeline/clipParts.ts';
import type { SurfacePin } from '#shared/tracking/follow.ts';
import { type Corners, cornersFrom, pointInFrame } from '#shared/tracking/inPicture.ts';
import { sampleRow } from '#shared/tracking/motionTrack.ts';
import { footageTrack } from './placementSteps.ts';

const NOTHING = [0, 0, 0, 0, 0, 0, 0, 0];

/**
 * Returns the correction of the tracked corners at footage second `t`. The first one starts gradually, one second
 * before it.
 */
export function fixAt(fixes: SurfacePin['fixes'], t: number): number[] {
  const sorted = [...fixes].sort((a, b) => a.t - b.t);
  const next = sorted.findIndex((fix) => fix.t > t);
  if (next < 0) return sorted.at(-1)?.d ?? NOTHING;
  const to = sorted[next]!;
  const from = sorted[next - 1] ?? { t: to.t - 1, d: NOTHING };
  const share = Math.max(0, (t - from.t) / (to.t - from.t));
  return to.d.map((value, i) => from.d[i]! + (value - from.d[i]!) * share);
}

/**
 * Returns the corners of the surface in the frame. Returns null while they aren't known: the clip is then drawn
 * unpinned.
 */
export function pinCorners(project: Project, { pin }: Clip, t: number): Corners | null {
  const marked = pin && project.clips[pin.footage];
  const footage = marked && footageClipAt(project, marked, t);
  const found = footage && footageTrack(project, footage, pin.track);
  if (!found) return null;
  const s = keyTime(footage, t);
  const row = sampleRow(found.track, s);
  if (row.length < 14) return null;
  const fix = fixAt(pin.fixes, s);
  const place = placed(project, footage, t);
  return cornersFrom((i) => {
    const at = 2 * i;
    return pointInFrame({ x: row[6 + at]! + fix[at]!, y: row[7 + at]! + fix[at + 1]! }, found.size, place);
  });
}

function cross(a: Point, b: Point): number {
  return a.x * b.y - a.y * b.x;
}

function vectorBetween(from: Point, to: Point): Point {
  return { x: to.x - from.x, y: to.y - from.y };
}

const TINY = 1e-9;

/** Returns the perspective divisor of each corner, from where the diagonals cross. It is smaller for nearer corners. */
export function quadWeights(corners: Corners): [number, number, number, number] {
  const [a, b, c, d] = corners;
  const area = cross(vectorBetween(c, a), vectorBetween(d, b));
  if (Math.abs(area) < TINY) return [1, 1, 1, 1];
  const share = cross(vectorBetween(b, a), vectorBetween(d, b)) / area;
  const middle = { x: a.x + share * (c.x - a.x), y: a.y + share * (c.y - a.y) };
  const away = corners.map(({ x, y }) => Math.hypot(x - middle.x, y - middle.y));
  const weight = (i: number) => {
    const across = away[(i + 2) % 4]!;
    return Math.max(TINY, across) / (away[i]! + across);
  };
  return [weight(0), weight(1), weight(2), weight(3)];
}

/** Returns the same corners with their perspective divisors, in the order of a card. */
export function pinQuad(project: Project, clip: Clip, t: number): CardCorners | null {
  const corners = pinCorners(project, clip, t);
  if (!corners) return null;
  const weights = quadWeights(corners);
  const corner = (i: number): CardCorners[number] => [corners[i]!.x, corners[i]!.y, weights[i]!];
  return [corner(3), corner(2), corner(0), corner(1)];
}
