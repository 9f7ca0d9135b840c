/** What lies over the picture is given its frame, and finds here where clips are shown and which one has handles. */

import type { PointerEvent } from 'react';
import { isActive, placed, seenAt } from '#shared/motion/clipTime.ts';
import type { Clip, Project } from '#shared/project.ts';
import { preview } from '#window/engine/preview.ts';
import { type EditorState, useStore } from '#window/state/store.ts';
import { type Box, boxOf, type FrameView, type Point } from './geometry.ts';

export type OverlayProps = {
  frame: FrameView;
  /** The pointer's place on the frame. */
  pointAt: (event: Pick<PointerEvent, 'clientX' | 'clientY'>) => Point;
};

export function clipBox(project: Project, clip: Clip, frame: FrameView, t: number): Box | null {
  return boxOf(preview.layerSize(project, seenAt(clip, t)), placed(project, clip, t), frame);
}

/** `t` is the playhead. */
export type Viewed = { project: Project; clip: Clip; box: Box; t: number };

function onlyPicked({ selection, colorScope }: EditorState): string {
  return selection.length === 1 && colorScope === 'clip' ? selection[0]! : '';
}

/** The one picked clip while its picture is on screen; null during playback, which so draws no handles again. */
export function useViewed(frame: FrameView): Viewed | null {
  const project = useStore((state) => state.project);
  const id = useStore(onlyPicked);
  const t = useStore((state) => (state.playing ? -1 : state.playhead));
  const clip = project.clips[id];
  if (!clip || t < 0 || !isActive(clip, t) || clip.kind === 'audio' || clip.kind === 'adjust') return null;
  const box = clipBox(project, clip, frame, t);
  return box && { project, clip, box, t };
}
