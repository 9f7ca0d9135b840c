/** The records of what was tracked and cut out, as a project file holds them. */

import { all, amount, flag, idOrName, list, number, numbers, record, text } from '../shape.ts';
import type { FollowLink, Lock, SurfacePin } from './follow.ts';
import type { CutFix, Cutout, MatteUse } from './mattes.ts';

const FOLLOWED = { track: text, size: flag, ref: amount, pending: flag };
const UNSETTLED = { track: undefined, size: false, ref: 0, pending: true };
export const MASK_FOLLOW_SHAPE = record<Omit<FollowLink, 'clipId'>>(FOLLOWED, {}, UNSETTLED);
export const FOLLOW_SHAPE = record<FollowLink>(
  { ...FOLLOWED, clipId: idOrName },
  {},
  { ...UNSETTLED, clipId: undefined },
);
export const LOCK_SHAPE = record<Lock>(
  { mode: idOrName, smooth: number, fill: flag, track: text },
  {},
  { mode: undefined, smooth: 0, fill: false, track: undefined },
);
export const PIN_SHAPE = record<SurfacePin>(
  {
    footage: idOrName,
    track: text,
    fixes: list(record<SurfacePin['fixes'][number]>({ t: number, d: numbers(8) }, {})),
  },
  {},
  { footage: undefined, track: undefined, fixes: [] },
);

const MATTE_USE = { kind: idOrName<MatteUse['kind']>, shrink: number, feather: number };
const MATTE_DETAILS = {
  point: record<NonNullable<MatteUse['point']>>(all(number, 'x', 'y', 't'), {}),
  tolerance: number,
  inner: flag,
};
const SHARP = { kind: undefined, shrink: 0, feather: 0 };
export const MATTE_SHAPE = record<MatteUse>(MATTE_USE, MATTE_DETAILS, SHARP);
export const CUTOUT_SHAPE = record<Cutout>(MATTE_USE, { ...MATTE_DETAILS, ...all(flag, 'cleanEdge', 'invert') }, SHARP);
export const CUT_FIX_SHAPE = record<CutFix>(
  { mode: idOrName, size: amount, soft: amount, points: list(numbers(2)) },
  {},
);
