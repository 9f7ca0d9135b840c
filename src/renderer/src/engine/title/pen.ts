/** Hand-drawn strokes, for the marks and decorations of titles. The same seed always makes the same stroke. */

import type { Point } from '#shared/geometry.ts';
import type { Clip } from '#shared/project.ts';

/** Returns a generator of random numbers from 0 up to 1. The same seed always makes the same numbers. */
export function seeded(seed: number): () => number {
  let state = seed >>> 0 || 1;
  return () => {
    state ^= state << 13;
    state ^= state >>> 17;
    state ^= state << 5;
    return ((state >>> 0) % 100_000) / 100_000;
  };
}

/** Returns the hash of a text as a whole number (32-bit FNV-1a). */
export function hash(text: string): number {
  let value = 2166136261;
  for (let i = 0; i < text.length; i++) value = Math.imul(value ^ text.charCodeAt(i), 16777619);
  return value >>> 0;
}

/** Returns the seed for the hand-drawn strokes of a clip. In a nest, the clip's own id is the last part of its id. */
export function seedOfClip({ id }: Pick<Clip, 'id'>): number {
  return hash(id.slice(id.lastIndexOf('~') + 1));
}

/** Returns a slightly curved line at the height `y`. It starts at the side where its words start. */
export function penLine(x0: number, x1: number, y: number, fontSize: number, rtl: boolean, seed: number): Point[] {
  const random = seeded(seed);
  const tilt = (random() - 0.5) * 0.08 * fontSize;
  const bow = (0.05 + 0.05 * random()) * fontSize;
  const half = 0.7 + 0.6 * random();
  return Array.from({ length: 33 }, (_, i) => {
    const u = i / 32;
    const x = rtl ? x1 + (x0 - x1) * u : x0 + (x1 - x0) * u;
    return { x, y: y + tilt * (u - 0.5) - bow * Math.sin((Math.PI * u) / half) };
  });
}

/** Returns an ellipse whose ends overlap a little. */
export function penRing(x: number, y: number, rx: number, ry: number, rtl: boolean, seed: number): Point[] {
  const random = seeded(seed);
  const from = -0.62 * Math.PI + 0.3 * random();
  const phase = 6 * random();
  return Array.from({ length: 73 }, (_, i) => {
    const u = i / 72;
    const angle = from + 2 * Math.PI * 1.12 * u;
    const reach = 0.98 + 0.03 * Math.sin(2 * angle + phase) + 0.09 * u;
    return { x: x + (rtl ? -1 : 1) * Math.cos(angle) * rx * reach, y: y + Math.sin(angle) * ry * reach };
  });
}

/** Draws the first part of a line: `share` is its length. The stroke is thinner at its ends. */
export function strokeTo(context: CanvasRenderingContext2D, points: Point[], share: number, width: number): void {
  const drawn = firstShare(points, share);
  if (drawn.length < 2) return;
  const edges = drawn.map(({ x, y }, i) => {
    const before = drawn[Math.max(0, i - 1)]!;
    const after = drawn[Math.min(drawn.length - 1, i + 1)]!;
    const length = Math.hypot(after.x - before.x, after.y - before.y) || 1;
    const radius = (width / 2) * (0.45 + 0.55 * Math.sin((Math.PI * (i + 0.5)) / points.length) ** 0.6);
    const across = { x: (-(after.y - before.y) / length) * radius, y: ((after.x - before.x) / length) * radius };
    return { x, y, radius, across };
  });
  // It is filled as one shape, so that it has one shadow.
  context.beginPath();
  for (const { x, y, across } of edges) context.lineTo(x + across.x, y + across.y);
  roundEnd(context, edges.at(-1)!, 1);
  for (const { x, y, across } of edges.toReversed()) context.lineTo(x - across.x, y - across.y);
  roundEnd(context, edges[0]!, -1);
  context.fill();
}

/** Adds the round end of a stroke to the path, from the side of `across` or from the opposite side (-1). */
function roundEnd(context: CanvasRenderingContext2D, end: Point & { radius: number; across: Point }, side: 1 | -1) {
  const from = Math.atan2(side * end.across.y, side * end.across.x);
  context.arc(end.x, end.y, end.radius, from, from - Math.PI, true);
}

/** Returns the first part of a line, measured by its length. */
function firstShare(points: Point[], share: number): Point[] {
  const steps = points.slice(1).map(({ x, y }, i) => Math.hypot(x - points[i]!.x, y - points[i]!.y));
  let left = share * steps.reduce((sum, step) => sum + step, 0);
  const drawn = points.slice(0, 1);
  for (const [i, step] of steps.entries()) {
    if (left <= 0) break;
    const from = points[i]!;
    const to = points[i + 1]!;
    const part = Math.min(1, left / step);
    drawn.push({ x: from.x + (to.x - from.x) * part, y: from.y + (to.y - from.y) * part });
    left -= step;
  }
  return drawn;
}

export function fillDot(context: CanvasRenderingContext2D, x: number, y: number, radius: number): void {
  context.beginPath();
  context.arc(x, y, radius, 0, 2 * Math.PI);
  context.fill();
}

/** A star of four long points. */
export function fillStar(context: CanvasRenderingContext2D, x: number, y: number, radius: number): void {
  context.beginPath();
  context.moveTo(x + radius, y);
  for (const [cos, sin] of [
    [0, 1],
    [-1, 0],
    [0, -1],
    [1, 0],
  ] as const) {
    context.quadraticCurveTo(x, y, x + radius * cos, y + radius * sin);
  }
  context.fill();
}
