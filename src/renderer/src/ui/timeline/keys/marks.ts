/** The marks of keyframes on a lane. Each half shows how the value comes to the keyframe, or how it leaves. */

import { inSide, type Keyframe, type KeySide, outSide } from '#shared/motion/keyframes.ts';
import { timeOfSecond } from '#shared/motion/ramp.ts';
import type { Clip } from '#shared/project.ts';
import { prepareCanvas, token } from '../../parts/pictures/canvas.ts';
import { KF_ROW_H } from './rows.ts';

/** A mark's width and height, and how near to its middle a press takes hold of it, in pixels. */
const SIZE = 12;
const REACH = 8;

/** The outline of a mark's left or right half, as an SVG path. */
export function half(side: KeySide, right: boolean): string {
  const x = (left: number) => (right ? SIZE - left : left);
  if (side === 'hold') return `M6 1H${x(1.5)}V11H6Z`;
  if (side === 'ease') return `M6 1A5 5 0 0 ${right ? 1 : 0} 6 11Z`;
  return `M6 1L${x(1)} 6L6 11Z`;
}

const shapes = new Map<string, Path2D>();

function shapeOf(before: Keyframe | undefined, key: Keyframe): Path2D {
  const into = inSide(before, key);
  const out = outSide(key);
  const name = `${into} ${out}`;
  const shape = shapes.get(name) ?? new Path2D(half(into, false) + half(out, true));
  shapes.set(name, shape);
  return shape;
}

/** What a lane shows. */
export type KeyMarks = {
  clip: Clip;
  list: readonly Keyframe[];
  picked: ReadonlySet<Keyframe>;
  /** The drawn stretch, in pixels from time 0. */
  from: number;
  width: number;
  pps: number;
  ratio: number;
};

function placeOf({ clip, list, pps, from }: KeyMarks, index: number): number {
  return timeOfSecond(clip, list[index]!.t) * pps - from;
}

/** All that the place of a keyframe on the canvas depends on. */
function axisOf({ clip, from, width, pps, ratio }: KeyMarks): unknown[] {
  const { start, duration, offset, speed, ramp } = clip;
  return [start, duration, offset, speed, ramp, from, width, pps, ratio];
}

function sameAxis(a: KeyMarks, b: KeyMarks): boolean {
  const axis = axisOf(b);
  return axisOf(a).every((value, i) => value === axis[i]);
}

/** The stretch of the canvas on which a lane looks different from before, and the first keyframe there. */
function changedStretch(now: KeyMarks, before: KeyMarks): { left: number; right: number; first: number } | null {
  const [a, b] = [now.list, before.list];
  const same = (i: number, j: number) => a[i] === b[j] && now.picked.has(a[i]!) === before.picked.has(b[j]!);
  const shorter = Math.min(a.length, b.length);
  let head = 0;
  while (head < shorter && same(head, head)) head++;
  if (head === a.length && head === b.length) return null;
  let tail = 0;
  while (tail < shorter - head && same(a.length - 1 - tail, b.length - 1 - tail)) tail++;

  // The line begins and ends with the list, and the next mark's left half depends on the keyframe before it.
  const first = Math.max(0, head - 1);
  const last = ({ list }: KeyMarks) => Math.min(list.length - 1, list.length - tail);
  return {
    left: Math.min(placeOf(now, first), placeOf(before, first)) - SIZE,
    right: Math.max(placeOf(now, last(now)), placeOf(before, last(before))) + SIZE,
    first,
  };
}

/** Draws a lane's marks, those that are picked on top, and the line that joins them. With `before` only what differs. */
export function paintMarks(canvas: HTMLCanvasElement, marks: KeyMarks, before: KeyMarks | null): void {
  const { list, picked, width } = marks;
  const keepsRest = before && sameAxis(marks, before);
  const context = keepsRest ? canvas.getContext('2d') : prepareCanvas(canvas, width, KF_ROW_H);
  const part = keepsRest ? changedStretch(marks, before) : { left: 0, right: width, first: 0 };
  if (!context || !part) return;
  // At whole pixels of the screen, so that the parts leave no seams.
  const left = Math.max(0, Math.floor(part.left * marks.ratio) / marks.ratio);
  const right = Math.min(width, Math.ceil(part.right * marks.ratio) / marks.ratio);
  if (left >= right) return;

  context.save();
  context.beginPath();
  context.rect(left, 0, right - left, KF_ROW_H);
  context.clip();
  context.clearRect(left, 0, right - left, KF_ROW_H);
  const middle = KF_ROW_H / 2;
  const start = placeOf(marks, 0);
  context.fillStyle = token('--line-strong');
  context.fillRect(start, middle - 1, placeOf(marks, list.length - 1) - start, 2);

  let { first } = part;
  while (first > 0 && placeOf(marks, first - 1) > left - SIZE) first--;
  const paint = (some: boolean) => {
    context.fillStyle = token(some ? '--accent' : '--key');
    for (let i = first; i < list.length; i++) {
      const place = placeOf(marks, i);
      if (place > right + SIZE) break;
      if (picked.has(list[i]!) !== some || place < left - SIZE) continue;
      const x = Math.round((place - SIZE / 2) * marks.ratio) / marks.ratio;
      const y = middle - SIZE / 2;
      context.translate(x, y);
      context.fill(shapeOf(list[i - 1], list[i]!));
      context.translate(-x, -y);
    }
  };
  paint(false);
  if (picked.size) paint(true);
  context.restore();
}

/** The keyframe whose mark is at a place of its lane, the nearest where several are; `y` is counted from the middle. */
export function markAt(clip: Clip, list: readonly Keyframe[], x: number, y: number, pps: number): Keyframe | null {
  if (Math.abs(y) > REACH) return null;
  let nearest: Keyframe | null = null;
  let distance = REACH;
  for (const key of list) {
    const away = Math.abs(timeOfSecond(clip, key.t) * pps - x);
    if (away > distance) continue;
    nearest = key;
    distance = away;
  }
  return nearest;
}
