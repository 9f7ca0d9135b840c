/**
 * Clips that followed a video, were pinned to it or stood behind its person, and have lost it: it was deleted, or put
 * into another sequence. They stay where they were last seen, and the viewer says so.
 */

import { produce } from 'immer';
import { create } from 'zustand';
import type { Point } from '#shared/geometry.ts';
import { fitSize, listClips, withClips } from '#shared/motion/clipTime.ts';
import { KEY_PROPS } from '#shared/motion/keyframes.ts';
import { putList } from '#shared/motion/keyPaths.ts';
import type { Clip, Project, Transform } from '#shared/project.ts';
import { pinCorners } from '#window/engine/tracking/pins.ts';
import { followedSpot } from '#window/engine/tracking/placementSteps.ts';
import { get, isStillShown } from '#window/state/core.ts';
import { edit } from '#window/state/history.ts';
import { seenTime } from '#window/state/timeline/propValues.ts';
import { unfollowedClip } from './follow.ts';
import { syncWithProject } from './helperJobs.ts';

type LostFootage = {
  /** These followed the video or were pinned to it, and stay in place. */
  clips: Clip[];
  /** These were behind a person, and now lie in front. */
  inFront: Clip[];
};

/** The clips that the last such edit has changed. */
export const useLostFootage = create<LostFootage>()(() => ({ clips: [], inFront: [] }));

const TIES = [
  ({ follow }: Clip) => follow?.clipId,
  ({ pin }: Clip) => pin?.footage,
  ({ behind }: Clip) => behind?.target,
];

/** The clips of `before` that have lost their video since. */
function lostTies(before: Project, now: Project): Clip[] {
  if (before.clips === now.clips) return [];
  return listClips(before.clips).filter((clip) => {
    const left = now.clips[clip.id];
    return TIES.some((tieOf) => {
      const id = tieOf(clip);
      return id && left && before.clips[id] && !now.clips[id] && !tieOf(left);
    });
  });
}

/** A pinned picture or video, laid flat where its surface was, with the same size and rotation. */
function offSurface(before: Project, clip: Clip, left: Clip, t: number): Clip | null {
  const asset = before.assets[clip.assetId ?? ''];
  const corners = asset && pinCorners(before, clip, t);
  if (!corners) return null;
  const [a, b, c, d] = corners;
  const side = (from: Point, to: Point) => Math.hypot(to.x - from.x, to.y - from.y);
  const { width, height } = fitSize(before, asset.width, asset.height);
  return produce(left, (draft) => {
    for (const prop of KEY_PROPS) if (prop !== 'opacity') putList(draft, prop, undefined);
    Object.assign(draft.transform, {
      x: (a.x + b.x + c.x + d.x) / 4,
      y: (a.y + b.y + c.y + d.y) / 4,
      scale: (side(a, d) + side(b, c)) / 2 / height,
      scaleW: (side(a, b) + side(d, c)) / 2 / width,
      uniform: false,
      rotation: (Math.atan2(b.y - a.y, b.x - a.x) * 180) / Math.PI,
      flipH: false,
      ax: 0,
      ay: 0,
    } satisfies Partial<Transform>);
  });
}

/** A clip that has lost its video, put where it was last seen. */
function whereSeenLast(before: Project, clip: Clip): Clip | null {
  const { project, playhead } = get();
  const left = project.clips[clip.id]!;
  // After a redo, it lies there already.
  if (left.transform !== clip.transform) return null;
  const t = seenTime(clip, playhead);
  if (clip.pin && !left.pin) return offSurface(before, clip, left, t);
  const spot = left.follow ? null : followedSpot(before, clip, t);
  return spot && unfollowedClip(left, clip.follow!, spot);
}

export function keepUntiedInPlace(): void {
  let before = get().project;
  syncWithProject(() => {
    const lost = isStillShown(before) ? lostTies(before, get().project) : [];
    const resting = lost.flatMap((clip) => whereSeenLast(before, clip) ?? []);
    if (lost.length) {
      const { clips } = get().project;
      const cameForward = ({ id, behind }: Clip) => !!behind && !clips[id]!.behind;
      useLostFootage.setState({ clips: lost.filter((clip) => !cameForward(clip)), inFront: lost.filter(cameForward) });
    }
    if (resting.length)
      edit((draft) => {
        draft.clips = withClips(draft.clips, resting);
      }, false);
    before = get().project;
  });
}
