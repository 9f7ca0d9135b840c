/**
 * What a caller of tools knows of the timeline, which the person may have changed since. `runTool.ts` refuses calls
 * whose times are outdated.
 */

import { listClips } from '#shared/motion/clipTime.ts';
import { timeOfSecond } from '#shared/motion/ramp.ts';
import type { Clip, Project } from '#shared/project.ts';
import { isOfSameFootage } from '#shared/timeline/clipParts.ts';
import { belongsToOther } from '#shared/timeline/ripple.ts';
import { get, isStillShown } from '#window/state/store.ts';

/** An application at the door, or a conversation. */
export type Caller = {
  /** The project as the caller last read or changed it; null before its first call. */
  known: Project | null;
};

/** Whether a clip plays the same footage as `was` at other times, by more than `tolerance` seconds. */
function isElsewhere(clip: Clip, was: Clip, tolerance: number): boolean {
  if (!clip.assetId) return Math.abs(clip.start - was.start) > tolerance;
  const from = Math.max(clip.offset, was.offset);
  const to = Math.min(clip.offset + clip.duration * clip.speed, was.offset + was.duration * was.speed);
  return [from, to].some((s) => Math.abs(timeOfSecond(clip, s) - timeOfSecond(was, s)) > tolerance);
}

/**
 * Whether something of `film` is now seen or heard at another time. Clips that belong to others don't count: they
 * follow their owner, sometimes a moment after a call.
 */
function hasShifted(film: Project, now: Project): boolean {
  if (now.clips === film.clips) return false;
  const footage = listClips(film.clips).filter(({ assetId }) => assetId);
  const belongs = belongsToOther(now.clips);
  return listClips(now.clips).some((clip) => {
    const before = film.clips[clip.id];
    if (clip === before || belongs(clip)) return false;
    const same = clip.assetId
      ? footage.filter((was) => was.assetId === clip.assetId && isOfSameFootage(was, clip))
      : [before ?? []].flat();
    return same.length > 0 && same.every((was) => isElsewhere(clip, was, 0.5 / now.fps));
  });
}

/** Whether the times that a caller knows are no longer right. */
export function isOutdated({ known }: Caller): boolean {
  return known !== null && (!isStillShown(known) || hasShifted(known, get().project));
}

/** Runs a change that a caller makes. The caller then knows the new timeline, unless it was outdated before. */
export function changeAsCaller<Result>(caller: Caller, change: () => Result): Result {
  const wasOutdated = isOutdated(caller);
  const result = change();
  if (!wasOutdated) caller.known = get().project;
  return result;
}
