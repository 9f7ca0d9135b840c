/** Drawings and clocks need a certain time to play. Their clips last that long, and a moment more. */

import { drawTime } from '#shared/layers/drawing.ts';
import { withClips } from '#shared/motion/clipTime.ts';
import { snapToFrame } from '#shared/numbers.ts';
import { clockLength } from '#shared/pieces/timing.ts';
import type { Clip } from '#shared/project.ts';
import { ensureTrack, hasRoom, roomsOf, TOUCH, trackClips } from '#shared/timeline/tracks.ts';
import { get } from '../core.ts';
import { edit } from '../history.ts';

/** Seconds. */
const MOMENT = 1;

/** Seconds that a clip's drawing or clock needs to play to its end; 0 for a clip without one. */
export function animationLength({ drawing, ui }: Pick<Clip, 'drawing' | 'ui'>): number {
  const time = drawing?.start === 'draw' ? drawTime(drawing) : ui ? clockLength(ui) : 0;
  return time > 0 ? time + MOMENT : 0;
}

/**
 * Runs a change of a drawing or clock, and makes its clip longer if it now needs more time. A clip that was cut short
 * before stays as long as it is.
 */
export function changeAndLengthen(id: string, change: () => void): void {
  const before = get().project.clips[id];
  change();
  const { clips, fps } = get().project;
  const clip = clips[id];
  if (!before || !clip || clip.stay || animationLength(before) > before.duration + TOUCH) return;
  const duration = snapToFrame(animationLength(clip), fps);
  if (duration <= clip.duration) return;
  edit((draft) => {
    const others = trackClips(draft, clip.trackId).filter((other) => other.id !== id);
    const stays = hasRoom(roomsOf(others), clip.trackId, clip.start, clip.start + duration);
    const trackId = stays ? clip.trackId : ensureTrack(draft, 'visual', 'top').id;
    draft.clips = withClips(draft.clips, [{ ...clip, duration, trackId }]);
  }, false);
}
