/** Changes how fast a clip runs. It still shows the same footage, and gets as long as that takes, in whole frames. */

import { clamp, snapToFrame } from '../numbers.ts';
import type { Asset, Clip } from '../project.ts';
import { TOUCH } from '../timeline/tracks.ts';
import { MAX_SPEED, MIN_SPEED, meanSpeed, type RampPoint } from './ramp.ts';

/** Whether a clip's speed can be changed. */
export function hasSpeed({ kind, nest }: Clip): boolean {
  return (kind === 'video' || kind === 'audio') && !nest;
}

/** The source seconds from the clip's start to the end of its file. */
function leftOf({ offset }: Clip, asset: Asset | undefined): number {
  return asset && asset.duration > offset ? asset.duration - offset : Number.POSITIVE_INFINITY;
}

/** The length on whole frames of that much footage, of which only what is `left` can be shown. */
function lengthOf(footage: number, speed: number, left: number, fps: number): number {
  const frames = (footage / speed) * fps;
  const most = (left / speed) * fps;
  const isWhole = Math.abs(frames - Math.round(frames)) <= TOUCH;
  // A clip may have been placed with a last frame that the file fills only in part.
  return Math.max(1, Math.min(Math.round(frames), isWhole ? Math.ceil(most) : Math.floor(most))) / fps;
}

/** The source seconds that a clip was given to show, before changes of its speed rounded its length. */
function footageOf(clip: Clip, asset: Asset | undefined, fps: number): number {
  const { footage, duration, speed } = clip;
  if (footage === undefined) return duration * speed;
  const isKept = Math.abs(lengthOf(footage, speed, leftOf(clip, asset), fps) - duration) <= TOUCH;
  return isKept ? footage : duration * speed;
}

export function withSpeed(clip: Clip, wanted: number, asset: Asset | undefined, fps: number): Clip {
  const footage = footageOf(clip, asset, fps);
  const left = leftOf(clip, asset);
  // The shortest clip lasts a frame, which can't show more than there is.
  const speed = Math.min(clamp(wanted, MIN_SPEED, MAX_SPEED), Math.max(footage, left) * fps);
  const duration = lengthOf(footage, speed, left, fps);
  const { ramp, footage: old, ...kept } = clip;
  const isWhole = Math.abs(duration * speed - footage) <= TOUCH;
  return { ...kept, speed, duration, ...(!isWhole && { footage }) };
}

export function withRamp(clip: Clip, points: readonly RampPoint[], asset: Asset | undefined, fps: number): Clip {
  const footage = footageOf(clip, asset, fps);
  const ramp = points
    .map(({ x, v }) => ({ x: clamp(x, 0, 1), v: clamp(v, MIN_SPEED, MAX_SPEED) }))
    .sort((a, b) => a.x - b.x);
  const duration = Math.max(1 / fps, snapToFrame(footage / meanSpeed(ramp), fps));
  const { footage: old, ...kept } = clip;
  return { ...kept, ramp, duration, speed: footage / duration };
}
