/** The records of movement that a project file holds. */

import { DEFAULT_TRANSFORM, type Transform } from '../project.ts';
import {
  all,
  flag,
  key,
  list,
  number,
  numbers,
  orNull,
  record,
  rising,
  type Shape,
  seconds,
  within,
} from '../shape.ts';
import type { AnimSlot, ClipAnim } from './anims.ts';
import { DEFAULT_EASE, type Handle, type Handles } from './easing.ts';
import type { Keyframe } from './keyframes.ts';
import type { ClipMotion, Shake } from './motionPresets.ts';
import type { RampPoint } from './ramp.ts';
import type { TransitionIn } from './transitions.ts';

export const TRANSFORM = record<Transform>(
  all(number, 'x', 'y', 'scale', 'rotation', 'opacity'),
  { ...all(number, 'scaleW', 'ax', 'ay'), ...all(flag, 'uniform', 'flipH') },
  DEFAULT_TRANSFORM,
);

/** Footage seconds per timeline second. */
export const SPEED = within(0.01, 100);

const HANDLE = numbers<Handle>(2);
export const HANDLES: Shape<Handles> = (value, lost) => {
  const [out, into, ...others] = list(HANDLE)(value, lost) ?? [];
  return out && into && !others.length ? [out, into] : undefined;
};

const KEYFRAME = record<Keyframe>(
  { t: number, v: number, ease: key },
  { out: HANDLE, in: HANDLE },
  { t: undefined, v: undefined, ease: DEFAULT_EASE },
);
export const KEYFRAMES = rising(list(KEYFRAME, 'keys'), (frame) => frame.t);

export const RAMP = rising(list(record<RampPoint>({ x: number, v: SPEED }, {})), (point) => point.x);

export const TRANSITION = record<TransitionIn>({ id: key, duration: seconds }, { between: flag, soundClip: key });

const ANIM_SLOT = record<AnimSlot>({ id: key, duration: seconds }, { cell: number, dir: key, soft: number });
export const ANIM = record<ClipAnim>({}, { in: orNull(ANIM_SLOT), out: orNull(ANIM_SLOT) });

const SHAKE = record<Shake>(all(number, 'amount', 'speed', 'rotate', 'zoom'), all(number, 'since', 'seed'));
export const MOTION = record<ClipMotion>({}, { loop: key, shake: SHAKE });
