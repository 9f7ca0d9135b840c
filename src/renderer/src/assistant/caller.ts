/** What a caller of tools knows of the timeline: the person may have changed it since. */

import { listClips } from '#shared/motion/clipTime.ts';
import { timeOfSecond } from '#shared/motion/ramp.ts';
import type { Clip, Project } from '#shared/project.ts';
import { isOfSameFootage } from '#shared/timeline/clipParts.ts';
import { belongsToOther } from '#shared/timeline/ripple.ts';
import { get, isStillShown } from '#window/state/store.ts';

/** An application at the door, or a conversation. */
export type Caller = {
  /** The timeline whose times it goes by; null before its first call. */
  known: Project | null;
};

/** Whether a clip has what another one plays at other times than that, in seconds up to `tolerance`. */
function isElsewhere(clip: Clip, was: Clip, tolerance: number): boolean {
  if (!clip.assetId) return Math.abs(clip.start - was.start) > tolerance;
  const from = Math.max(clip.offset, was.offset);
  const to = Math.min(clip.offset + clip.duration * clip.speed, was.offset + was.duration * was.speed);
  return [from, to].some((s) => Math.abs(timeOfSecond(clip, s) - timeOfSecond(was, s)) > tolerance);
}

/**
 * Whether something of a film is seen or heard at another time now. What belongs to something else lies where that has it,
 * and may come there a moment after a call.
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

/** Whether the times that a caller goes by are no longer those of the timeline. */
export function isOutdated({ known }: Caller): boolean {
  return known !== null && (!isStillShown(known) || hasShifted(known, get().project));
}

/** A caller knows what its own change has done, unless it was behind already. */
export function changeAsCaller<Result>(caller: Caller, change: () => Result): Result {
  const wasOutdated = isOutdated(caller);
  const result = change();
  if (!wasOutdated) caller.known = get().project;
  return result;
}
