/**
 * Between a clip's picture and the frame. A picture's points are shares of it from its top left; the frame's are project
 * pixels from its centre. Both go downwards.
 */

import { type Point, rotatePoint, type Size } from '../geometry.ts';
import { fitSize, placed } from '../motion/clipTime.ts';
import { stretchOf } from '../motion/keyframes.ts';
import type { Clip, Project, Transform } from '../project.ts';

/** Top left, top right, bottom right, bottom left. */
export type Corners = [Point, Point, Point, Point];

export function cornersFrom(corner: (i: number) => Point): Corners {
  return [corner(0), corner(1), corner(2), corner(3)];
}

/** The size at which a picture is shown that has this one at scale 1. */
export function shownSize({ width, height }: Size, place: Transform): Size {
  return { width: width * place.scale * stretchOf(place), height: height * place.scale };
}

/** A distance across the picture, in shares of it, as a distance across the frame. */
export function offsetInFrame({ x, y }: Point, size: Size, place: Transform): Point {
  const { width, height } = shownSize(size, place);
  return rotatePoint({ x: (place.flipH ? -x : x) * width, y: y * height }, place.rotation);
}

/** A point of the picture in the frame. `place` is the layer's, by its centre. */
export function pointInFrame({ x, y }: Point, size: Size, place: Transform): Point {
  const way = offsetInFrame({ x: x - 0.5, y: y - 0.5 }, size, place);
  return { x: place.x + way.x, y: place.y + way.y };
}

/** A point of the frame in the picture of a clip as it is shown at timeline time `t`, and the picture's size there. */
export function toPicture(project: Project, clip: Clip, x: number, y: number, t: number): Point & Size {
  const asset = project.assets[clip.assetId ?? ''];
  const place = placed(project, clip, t);
  const { width, height } = shownSize(fitSize(project, asset?.width, asset?.height), place);
  const way = rotatePoint({ x: x - place.x, y: y - place.y }, -place.rotation);
  return { x: 0.5 + ((place.flipH ? -1 : 1) * way.x) / width, y: 0.5 + way.y / height, width, height };
}

/** The transform at `factor` times its scale. */
export function scaledBy(place: Transform, factor: number): Transform {
  const { scale, scaleW } = place;
  return { ...place, scale: scale * factor, ...(scaleW !== undefined && { scaleW: scaleW * factor }) };
}
