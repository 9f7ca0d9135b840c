/** The records of movement that a project file holds. */

import { DEFAULT_TRANSFORM, type Transform } from '../project.ts';
import {
  all,
  flag,
  idOrName,
  list,
  number,
  numbers,
  numberWithin,
  orNull,
  record,
  type Shape,
  seconds,
  sortedList,
} from '../shape.ts';
import type { AnimSlot, ClipAnim } from './anims.ts';
import { DEFAULT_EASE, type Handle, type Handles } from './easing.ts';
import type { Keyframe } from './keyframes.ts';
import type { ClipMotion, Shake } from './motionPresets.ts';
import type { RampPoint } from './ramp.ts';
import type { TransitionIn } from './transitions.ts';

export const TRANSFORM_SHAPE = record<Transform>(
  all(number, 'x', 'y', 'scale', 'rotation', 'opacity'),
  { ...all(number, 'scaleW', 'ax', 'ay'), ...all(flag, 'uniform', 'flipH') },
  DEFAULT_TRANSFORM,
);

/** Footage seconds per timeline second. */
export const SPEED_SHAPE = numberWithin(0.01, 100);

const HANDLE_SHAPE = numbers<Handle>(2);
export const HANDLES_SHAPE: Shape<Handles> = (value, lost) => {
  const [out, into, ...others] = list(HANDLE_SHAPE)(value, lost) ?? [];
  return out && into && !others.length ? [out, into] : undefined;
};

const KEYFRAME_SHAPE = record<Keyframe>(
  { t: number, v: number, ease: idOrName },
  { out: HANDLE_SHAPE, in: HANDLE_SHAPE },
  { t: undefined, v: undefined, ease: DEFAULT_EASE },
);
export const KEYFRAMES_SHAPE = sortedList(list(KEYFRAME_SHAPE, 'keys'), (frame) => frame.t);

export const RAMP_SHAPE = sortedList(list(record<RampPoint>({ x: number, v: SPEED_SHAPE }, {})), (point) => point.x);

export const TRANSITION_SHAPE = record<TransitionIn>(
  { id: idOrName, duration: seconds },
  { between: flag, soundClip: idOrName },
);

const ANIM_SLOT_SHAPE = record<AnimSlot>(
  { id: idOrName, duration: seconds },
  { cell: number, dir: idOrName, soft: number },
);
export const ANIM_SHAPE = record<ClipAnim>({}, { in: orNull(ANIM_SLOT_SHAPE), out: orNull(ANIM_SLOT_SHAPE) });

const SHAKE_SHAPE = record<Shake>(all(number, 'amount', 'speed', 'rotate', 'zoom'), all(number, 'since', 'seed'));
export const MOTION_SHAPE = record<ClipMotion>({}, { loop: idOrName, shake: SHAKE_SHAPE });
