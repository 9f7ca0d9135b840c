/** The records of what was tracked and cut out, as a project file holds them. */

import { all, amount, flag, key, list, number, numbers, record, text } from '../shape.ts';
import type { FollowLink, Lock, SurfacePin } from './follow.ts';
import type { CutFix, Cutout, MatteUse } from './mattes.ts';

const FOLLOWED = { track: text, size: flag, ref: amount, pending: flag };
const UNSETTLED = { track: undefined, size: false, ref: 0, pending: true };
export const FOLLOWING = record<Omit<FollowLink, 'clipId'>>(FOLLOWED, {}, UNSETTLED);
export const FOLLOW = record<FollowLink>({ ...FOLLOWED, clipId: key }, {}, { ...UNSETTLED, clipId: undefined });
export const LOCK = record<Lock>(
  { mode: key, smooth: number, fill: flag, track: text },
  {},
  { mode: undefined, smooth: 0, fill: false, track: undefined },
);
export const PIN = record<SurfacePin>(
  { footage: key, track: text, fixes: list(record<SurfacePin['fixes'][number]>({ t: number, d: numbers(8) }, {})) },
  {},
  { footage: undefined, track: undefined, fixes: [] },
);

const MATTE_USE = { kind: key<MatteUse['kind']>, shrink: number, feather: number };
const MATTE_DETAILS = {
  point: record<NonNullable<MatteUse['point']>>(all(number, 'x', 'y', 't'), {}),
  tolerance: number,
  inner: flag,
};
const SHARP = { kind: undefined, shrink: 0, feather: 0 };
export const MATTE = record<MatteUse>(MATTE_USE, MATTE_DETAILS, SHARP);
export const CUTOUT = record<Cutout>(MATTE_USE, { ...MATTE_DETAILS, ...all(flag, 'cleanEdge', 'invert') }, SHARP);
export const CUT_FIX = record<CutFix>({ mode: key, size: amount, soft: amount, points: list(numbers(2)) }, {});
