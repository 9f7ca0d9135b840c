/** Dragging a clip across the picture, and scaling it by a corner of its box. */

import type { PointerEvent as ReactPointerEvent } from 'react';
import type { Point } from '#shared/geometry.ts';
import { anchored, placed } from '#shared/motion/clipTime.ts';
import { keyedTransform } from '#shared/motion/keyframes.ts';
import type { Clip, Project, Transform } from '#shared/project.ts';
import { get, updateTransform } from '#window/state/store.ts';
import type { BeginPress } from '../../parts/input/gestures.ts';
import type { ClipOnScreen } from '../clipOnScreen.ts';
import { type FrameView, onFrame } from '../geometry.ts';
import { showCentreGuides } from './CentreGuides.tsx';
import { changedFields, distance, dragCoordinate, scaleTransform, scalingCentre } from './dragMaths.ts';

/** A press becomes a drag after this many pixels. */
const SLACK = 2;
/** A dragged clip snaps to the frame's centre lines from this many screen pixels on. */
const MAGNET = 7;

/**
 * How far a clip moves per pixel of its x and y. This is only another number than 1 while it follows something that has
 * changed its size.
 */
function moveScale(project: Project, clip: Clip, t: number): number {
  const unmoved = { ...clip, anim: undefined, frame: undefined, lock: null, motion: undefined };
  const { scale } = keyedTransform(unmoved, t);
  return scale > 0 ? placed(project, unmoved, t).scale / scale : 1;
}

function change(id: string, next: Partial<Transform>): void {
  const { project, playhead, playing } = get();
  const clip = project.clips[id];
  // A keyed clip would get a keyframe at each moment.
  if (clip && !playing) updateTransform(id, changedFields(keyedTransform(clip, playhead), next));
}

export function dragClip(event: ReactPointerEvent, clip: Clip, frame: FrameView, press: BeginPress): void {
  const { project, playhead } = get();
  const from = keyedTransform(clip, playhead);
  const perPixel = frame.k * moveScale(project, clip, playhead);
  const follows = !!clip.follow && !clip.follow.pending;
  press(event, {
    slack: SLACK,
    onMove: ({ altKey }, dx, dy) => {
      const magnet = follows || altKey ? 0 : MAGNET / frame.k;
      const x = dragCoordinate(from.x, dx / perPixel, magnet);
      const y = dragCoordinate(from.y, dy / perPixel, magnet);
      showCentreGuides(magnet > 0 && x === 0, magnet > 0 && y === 0);
      change(clip.id, { x, y });
    },
    onEnd: () => showCentreGuides(false, false),
  });
}

/** `at` is the pressed point. */
export function dragCorner(
  event: ReactPointerEvent,
  at: Point,
  { project, clip, box, t }: ClipOnScreen,
  frame: FrameView,
  press: BeginPress,
): void {
  const from = keyedTransform(clip, t);
  const centre = scalingCentre(at, onFrame(anchored(project, clip, t), frame), box);
  const startDistance = distance(at, centre) || 1;
  press(event, {
    slack: SLACK,
    onMove: (_, dx, dy) =>
      change(clip.id, scaleTransform(from, distance({ x: at.x + dx, y: at.y + dy }, centre) / startDistance)),
  });
}
