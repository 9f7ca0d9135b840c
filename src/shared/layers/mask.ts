/** Clip masks: the shapes that decide which part of a clip's picture is kept. */

import { type Keyframe, keyTime, valueAt } from '../motion/keyframes.ts';
import type { Clip } from '../project.ts';
import type { FollowLink } from '../tracking/follow.ts';
import { traitsOf } from './kind.ts';

export const MASK_KINDS = ['ellipse', 'rect', 'linear', 'mirror', 'heart', 'star', 'path'] as const;
export type MaskKind = (typeof MASK_KINDS)[number];

export const MASK_OPS = ['add', 'subtract', 'intersect'] as const;
export type MaskOp = (typeof MASK_OPS)[number];

export const MASK_KEY_PROPS = ['x', 'y', 'w', 'h', 'rotation', 'feather'] as const;
export type MaskKeyProp = (typeof MASK_KEY_PROPS)[number];

type OutlinePoint = [x: number, y: number];

/** Places and sizes are shares of the clip's own picture, from its centre, y downwards. */
export type Mask = {
  id: string;
  kind: MaskKind;
  /** How it joins the masks before it in the list. */
  op: MaskOp;
  enabled: boolean;
  /** While it follows a subject, the offset from that subject. */
  x: number;
  y: number;
  w: number;
  h: number;
  /** Degrees. */
  rotation: number;
  /** 0 (sharp) to 1. */
  feather: number;
  /** -1 (shrunk) to 1 (grown). */
  expand: number;
  /** Corners of a "rect", as a share of half its shorter side. */
  round: number;
  invert: boolean;
  /** The outline of a "path" mask, in shares of its box from its centre; it closes by itself. */
  points?: OutlinePoint[];
  keys?: Partial<Record<MaskKeyProp, Keyframe[]>>;
  follow?: Omit<FollowLink, 'clipId'> | null;
};

/** A mask in the middle of a picture whose width is `aspect` times its height. */
export function newMask(id: string, kind: MaskKind, aspect: number): Mask {
  return {
    id,
    kind,
    op: 'add',
    enabled: true,
    x: 0,
    y: 0,
    ...startingSize(kind, aspect),
    rotation: 0,
    feather: 0,
    expand: 0,
    round: kind === 'rect' ? 0.15 : 0,
    invert: false,
  };
}

function startingSize(kind: MaskKind, aspect: number): Pick<Mask, 'w' | 'h'> {
  if (kind === 'linear') return { w: 1, h: 1 };
  if (kind === 'mirror') return { w: 1, h: 0.3 };
  const side = kind === 'rect' ? 0.6 : 0.5;
  return { w: side / Math.max(1, aspect), h: side * Math.min(1, aspect) };
}

/** Points of a drawn outline that are closer than this to the one before are left out. */
const MIN_STEP = 0.003;

/** A mask from an outline drawn by hand, in shares of the picture from its top left; null when it encloses nothing. */
export function pathMask(id: string, outline: readonly OutlinePoint[]): Mask | null {
  const kept: OutlinePoint[] = [];
  for (const point of outline) {
    const last = kept.at(-1);
    if (!last || Math.hypot(point[0] - last[0], point[1] - last[1]) > MIN_STEP) kept.push(point);
  }
  if (kept.length < 3) return null;

  const across = extent(kept.map((point) => point[0]));
  const down = extent(kept.map((point) => point[1]));
  return {
    ...newMask(id, 'path', 1),
    x: across.middle - 0.5,
    y: down.middle - 0.5,
    w: across.size,
    h: down.size,
    points: kept.map(([x, y]) => [
      roundShare((x - across.middle) / across.size),
      roundShare((y - down.middle) / down.size),
    ]),
  };
}

function extent(values: number[]): { middle: number; size: number } {
  const low = Math.min(...values);
  const high = Math.max(...values);
  return { middle: (low + high) / 2, size: Math.max(0.01, high - low) };
}

function roundShare(value: number): number {
  return Math.round(value * 10_000) / 10_000;
}

/** The mask as it is at timeline time `t`. */
export function keyedMask(clip: Clip, mask: Mask, t: number): Mask {
  if (!mask.keys) return mask;
  const now = { ...mask };
  const s = keyTime(clip, t);
  for (const prop of MASK_KEY_PROPS) {
    const keys = mask.keys[prop];
    if (keys?.length) now[prop] = valueAt(keys, s);
  }
  return now;
}

/** The masks that are switched on and have an outline. */
export function activeMasks(masks: readonly Mask[] = []): Mask[] {
  return masks.filter((mask) => mask.enabled && (mask.kind !== 'path' || (mask.points?.length ?? 0) > 2));
}

/** Every clip with a picture, except those drawn as several pieces or in depth. */
export function canMask(clip: Clip): boolean {
  return !!traitsOf(clip).flat;
}
