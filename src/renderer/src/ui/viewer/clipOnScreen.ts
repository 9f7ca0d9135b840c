/** What the overlays on the picture need: their props, where clips are shown, and the clip that has the handles. */

import { type PointerEvent, useSyncExternalStore } from 'react';
import type { Point } from '#shared/geometry.ts';
import { isActive, placed, seenAt } from '#shared/motion/clipTime.ts';
import type { Clip, Project } from '#shared/project.ts';
import { onTracksChanged, trackCount } from '#window/engine/loaded/tracks.ts';
import { clipPastEntrance } from '#window/engine/preview/pastEntrance.ts';
import { preview } from '#window/engine/preview.ts';
import { pinCorners } from '#window/engine/tracking/pins.ts';
import type { seenIn } from '#window/state/layers/frameChange.ts';
import { get, useStore } from '#window/state/store.ts';
import { useAfterTyping } from '../parts/input/afterTyping.tsx';
import { boxOf, type FrameView, type PictureArea, type PictureBox } from './geometry.ts';
import { onlyPickedId } from './tools.ts';

export type OverlayProps = {
  frame: FrameView;
  /** The pointer's place on the frame. */
  pointAt: (event: Pick<PointerEvent, 'clientX' | 'clientY'>) => Point;
};

/**
 * The clip as the viewer shows it: on its first frame, one that comes in is shown as it will be, so that there is
 * something to work on.
 */
function asShown(project: Project, clip: Clip, t: number): Clip {
  const entering = clipPastEntrance(get(), project, t);
  return entering?.id === clip.id ? entering : clip;
}

/** The box of a clip's layer, or of what `measure` finds in it. A clip that is pinned onto a surface has none. */
export function clipBox(
  project: Project,
  record: Clip,
  frame: FrameView,
  t: number,
  measure: typeof seenIn = (view, clip) => preview.layerSize(view, clip),
): PictureBox | null {
  const clip = asShown(project, record, t);
  if (pinCorners(project, clip, t)) return null;
  return boxOf(measure(project, seenAt(clip, t)), placed(project, clip, t), frame);
}

/** The one picked clip and the playhead, which is −1 during playback: so nothing draws its handles again then. */
function usePicked(): { project: Project; clip: Clip | undefined; t: number } {
  const id = useStore(onlyPickedId);
  const now = useStore((state) => state.project);
  // The text field on the picture has to move with each letter, so it isn't deferred.
  const isOverPicture = useStore((state) => state.textEdit !== null);
  const project = useAfterTyping(isOverPicture ? undefined : now.clips[id]?.text?.content, now);
  const t = useStore((state) => (state.playing ? -1 : state.playhead));
  // A motion track moves clips as soon as it is loaded.
  useSyncExternalStore(onTracksChanged, trackCount);
  return { project, clip: project.clips[id], t };
}

/** `t` is the playhead. */
export type ClipOnScreen = { project: Project; clip: Clip; box: PictureBox; t: number };

/** The one picked clip while its picture is on screen. */
export function useClipOnScreen(frame: FrameView): ClipOnScreen | null {
  const { project, clip, t } = usePicked();
  if (!clip || t < 0 || !isActive(clip, t) || clip.kind === 'audio' || clip.kind === 'adjust') return null;
  const box = clipBox(project, clip, frame, t);
  return box && { project, clip: asShown(project, clip, t), box, t };
}

type Pictured = { project: Project; clip: Clip | undefined; area: PictureArea; t: number };

/** The picture on screen that masks and colours are worked on: the picked clip's, or the whole frame's without a clip. */
export function usePictureArea(frame: FrameView): Pictured | null {
  const { project, clip, t } = usePicked();
  if (t < 0 || (clip && !isActive(clip, t))) return null;
  if (!clip || clip.kind === 'adjust') {
    const { width: w, height: h } = frame;
    return { project, clip, area: { x: w / 2, y: h / 2, w, h, rotation: 0, flip: false }, t };
  }
  const box = clipBox(project, clip, frame, t);
  return box && { project, clip, area: { ...box, flip: !!clip.transform.flipH }, t };
}
