/**
 * Clips so thin that their lane's canvas shows all there is of them. Thousands may be in view, so that only the one under
 * the pointer has a block.
 */

import { create } from 'zustand';
import type { Clip } from '#shared/project.ts';
import { get } from '#window/state/store.ts';
import { laneClips } from '../lanes.ts';
import { clipExtent, laneTime } from '../view.ts';

/** Clips from this width on have a block, in pixels: there is room for the volume line on them. */
const BLOCK_ROOM = 24;

export function isThin({ duration, transitionIn }: Clip, pps: number): boolean {
  return duration * pps < BLOCK_ROOM && !transitionIn;
}

/** The thin clip that a track has at that place in the window. */
export function thinClipAt(trackId: string, clientX: number): Clip | undefined {
  const { project, pps } = get();
  const x = laneTime(clientX) * pps;
  return laneClips(project.clips, trackId).findLast((clip) => {
    const { left, width } = clipExtent(clip, pps);
    return left <= x && x < left + width && isThin(clip, pps);
  });
}

/** The id of the thin clip under the pointer. */
export const useHoveredThinClip = create<string | null>(() => null);

/** Called with the clip under the pointer as it moves. */
export function noteHoveredClip(clip: Clip | undefined): void {
  useHoveredThinClip.setState(clip && isThin(clip, get().pps) ? clip.id : null);
}
