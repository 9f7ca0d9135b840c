/**
 * The project's frame as the viewer shows it, and where clips lie on it. Places are in screen pixels from the frame's
 * top left corner, y downwards.
 */

import { type Point, rotatePoint, type Size } from '#shared/geometry.ts';
import { activeVisual } from '#shared/motion/clipTime.ts';
import { stretchOf } from '#shared/motion/keyframes.ts';
import { clamp } from '#shared/numbers.ts';
import type { Clip, Project, Transform } from '#shared/project.ts';
import type { Seen } from '#window/state/layers/frameChange.ts';

/** The size at which the frame is shown; `k` is how many screen pixels a pixel of the project takes. */
export type FrameView = Size & { k: number };

/** Where a clip's picture lies: its middle, its size, and its turn in degrees, clockwise. */
export type PictureBox = Point & { w: number; h: number; rotation: number };

/** A picture in which masks and other shapes lie; `flip` is true when it is shown mirrored. */
export type PictureArea = PictureBox & { flip: boolean };

/** Room around the frame on each side. */
const MARGIN = 20;
const SMALLEST = 0.01;

export function fitFrame({ width, height }: Size, room: Size): FrameView {
  const fit = Math.min((room.width - 2 * MARGIN) / width, (room.height - 2 * MARGIN) / height);
  const k = Math.max(SMALLEST, fit);
  return { k, width: Math.round(width * k), height: Math.round(height * k) };
}

/** Where a place given in project pixels from the frame's centre is shown. */
export function onFrame({ x, y }: Point, { k, width, height }: FrameView): Point {
  return { x: width / 2 + x * k, y: height / 2 + y * k };
}

/** Where a layer, or what is seen of it, is shown. Null while that is smaller than a pixel, as when it grows out of nothing. */
export function boxOf({ x: aside = 0, width, height }: Seen, place: Transform, frame: FrameView): PictureBox | null {
  const scale = place.scale * frame.k;
  const across = scale * stretchOf(place);
  const [w, h] = [width * across, height * scale];
  const middle = onFrame(place, frame);
  const by = rotatePoint({ x: aside * across, y: 0 }, place.rotation);
  return w >= 1 && h >= 1 ? { x: middle.x + by.x, y: middle.y + by.y, w, h, rotation: place.rotation } : null;
}

/** Handles and outlines are kept within this distance of the frame, where they can still be reached. */
const REACH = 12;

function inReach({ x, y }: Point, { width, height }: Size): Point {
  return { x: clamp(x, -REACH, width + REACH), y: clamp(y, -REACH, height + REACH) };
}

/** A corner of a box, `towards` degrees clockwise from its right; on the stage's edge when it lies beyond. */
export function cornerOf({ x, y, w, h, rotation }: PictureBox, towards: number, frame: Size): Point {
  const across = (Math.sign(Math.cos((towards * Math.PI) / 180)) * w) / 2;
  const down = (Math.sign(Math.sin((towards * Math.PI) / 180)) * h) / 2;
  const corner = rotatePoint({ x: across, y: down }, rotation);
  return inReach({ x: x + corner.x, y: y + corner.y }, frame);
}

const CURSORS = ['ew-resize', 'nwse-resize', 'ns-resize', 'nesw-resize'];

/** The cursor that points along a direction, in degrees clockwise from the right. */
export function cursorTowards(degrees: number): string {
  const eighth = Math.round(degrees / 45);
  return CURSORS[((eighth % 4) + 4) % 4]!;
}

/** The outline of a box, along the stage's edges where it passes them. One at a slant stays as it is. */
export function outlineOf(box: PictureBox, frame: Size): PictureBox {
  if (box.rotation % 90 !== 0) return box;
  const [a, b] = [cornerOf(box, 45, frame), cornerOf(box, 225, frame)];
  const size = { w: Math.abs(a.x - b.x), h: Math.abs(a.y - b.y) };
  return { x: (a.x + b.x) / 2, y: (a.y + b.y) / 2, ...size, rotation: 0 };
}

/** A point of the frame as it lies in a box: from its middle, along its own sides. */
function inBox(box: PictureBox, { x, y }: Point): Point {
  return rotatePoint({ x: x - box.x, y: y - box.y }, -box.rotation);
}

export function isInBox(box: PictureBox, point: Point): boolean {
  const { x, y } = inBox(box, point);
  return Math.abs(x) <= box.w / 2 && Math.abs(y) <= box.h / 2;
}

/** A point of the frame as it lies in a picture: from its middle, as if the picture were neither turned nor mirrored. */
export function toArea(area: PictureArea, point: Point): Point {
  const { x, y } = inBox(area, point);
  return { x: area.flip ? -x : x, y };
}

/** A point of the frame in shares of a picture, from its top left corner. */
export function shareOfArea(area: PictureArea, point: Point): Point {
  const { x, y } = toArea(area, point);
  return { x: 0.5 + x / area.w, y: 0.5 + y / area.h };
}

/** The clips whose pictures lie under a point at time `t`, the front-most first. */
export function clipsUnder(
  point: Point,
  project: Project,
  t: number,
  boxOfClip: (clip: Clip) => PictureBox | null,
): Clip[] {
  return activeVisual(project, t)
    .reverse()
    .filter((clip) => {
      const box = clip.kind === 'adjust' ? null : boxOfClip(clip);
      return box !== null && isInBox(box, point);
    });
}
