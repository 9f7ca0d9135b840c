/** What dragging a shape on the picture makes of it: of a mask, or of the area in which a colour node works. */

import { type Point, rotatePoint } from '#shared/geometry.ts';

/** Places and sizes are shares of the picture, from its middle. */
export type ShapeBox = { x: number; y: number; w: number; h: number; rotation: number };

export type ShapeGrip = 'move' | 'turn' | 'w' | 'h' | 'wh';

type ShapePress = {
  grip: ShapeGrip;
  /** What it follows can have moved and enlarged it since it was stored. */
  stored: ShapeBox;
  shown: ShapeBox;
  /** A straight edge is turned by a handle on it, other shapes by one above them. */
  isEdge: boolean;
  /** The size of the picture, and the pressed point from its middle, in screen pixels. */
  picture: { w: number; h: number };
  from: Point;
};

export type Limits = {
  smallest: number;
  /** Rotations are stored within a full turn from here. */
  lowestTurn: number;
  /** Shift keeps the proportions at the corner. */
  proportional?: boolean;
};

/** Degrees, while Shift is held. */
const TURN_STEP = 15;

/** The changed fields once the pointer is at `to`. */
export function dragShape(pressed: ShapePress, limits: Limits, to: Point, shift: boolean): Partial<ShapeBox> {
  const { grip, stored, shown, isEdge, picture, from } = pressed;
  const shownScale = stored.w > 0 ? shown.w / stored.w : 1;
  if (grip === 'move') {
    return {
      x: stored.x + (to.x - from.x) / picture.w / shownScale,
      y: stored.y + (to.y - from.y) / picture.h / shownScale,
    };
  }

  const fromCentre = ({ x, y }: Point) => ({ x: x - shown.x * picture.w, y: y - shown.y * picture.h });
  if (grip === 'turn') {
    const { x, y } = fromCentre(to);
    const angle = (Math.atan2(y, x) * 180) / Math.PI + (isEdge ? 0 : 90);
    const { lowestTurn } = limits;
    const past = Math.round(shift ? Math.round(angle / TURN_STEP) * TURN_STEP : angle) - lowestTurn;
    return { rotation: (((past % 360) + 360) % 360) + lowestTurn };
  }

  const end = rotatePoint(fromCentre(to), -shown.rotation);
  const start = rotatePoint(fromCentre(from), -shown.rotation);
  const scaledSide = (size: number, now: number, before: number) =>
    Math.max(limits.smallest, (size * Math.abs(now)) / Math.max(1, Math.abs(before)));
  const w = scaledSide(shown.w, end.x, start.x);
  const h = scaledSide(shown.h, end.y, start.y);
  if (grip === 'w') return { w: w / shownScale };
  if (grip === 'h') return { h: h / shownScale };
  if (!limits.proportional || !shift) return { w: w / shownScale, h: h / shownScale };
  const factor = Math.max(w / shown.w, h / shown.h);
  return { w: (shown.w * factor) / shownScale, h: (shown.h * factor) / shownScale };
}
