/** Clips whose video is gone from under them, deleted or put into a sequence of its own: they stay where they were seen last. */

import { create } from 'zustand';
import { listClips, withClips } from '#shared/motion/clipTime.ts';
import type { Clip, Project } from '#shared/project.ts';
import { followedSpot } from '#window/engine/tracking/steps.ts';
import { edit, get, isStillShown } from '#window/state/core.ts';
import { seenTime } from '#window/state/timeline/values.ts';
import { rested } from './follow.ts';
import { keepInStep } from './helperJobs.ts';

/** Those of the last edit, until it is said of others. */
export const useLetGo = create<{ clips: Clip[] }>()(() => ({ clips: [] }));

const TIES = [
  ({ follow }: Clip) => follow?.clipId,
  ({ pin }: Clip) => pin?.footage,
  ({ behind }: Clip) => behind?.target,
];

/** The clips as they were that have lost what they were tied to since. */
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

/** Where a clip lies that has followed something, which isn't there any more. */
function atRest(before: Project, clip: Clip): Clip[] {
  const left = get().project.clips[clip.id]!;
  // Redone, it lies there already.
  const spot =
    left.follow || left.transform !== clip.transform
      ? null
      : followedSpot(before, clip, seenTime(clip, get().playhead));
  return spot ? [rested(left, clip.follow!, spot)] : [];
}

export function keepPlaces(): void {
  let before = get().project;
  keepInStep(() => {
    const lost = isStillShown(before) ? lostTies(before, get().project) : [];
    const resting = lost.flatMap((clip) => atRest(before, clip));
    if (lost.length) useLetGo.setState({ clips: lost });
    if (resting.length)
      edit((draft) => {
        draft.clips = withClips(draft.clips, resting);
      }, false);
    before = get().project;
  });
}
