/** Face retouch of video clips. */

import { newRetouch, type Retouch } from '#shared/layers/retouch.ts';
import type { Clip } from '#shared/project.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';
import { trackName } from '#shared/tracking/motionTrack.ts';
import { trackJobKey } from '#shared/tracking/neededTracks.ts';
import { get } from '../core.ts';
import { editWhole } from '../timeline/clips.ts';
import { changeRecord } from '../timeline/editRecord.ts';
import { middleFace } from '../tracking/subject.ts';

/** Changes how a video's face is retouched; null takes it all off. */
export function setRetouch(id: string, patch: Partial<Retouch> | null, history = true): void {
  const clip = get().project.clips[id];
  if (clip?.kind !== 'video' || clip.nest) return;
  const track = clip.retouch && isFaceKnown(clip, clip.retouch) ? clip.retouch.track : faceTrackName(clip);
  editWhole(
    id,
    (draft) => {
      if (patch) {
        draft.retouch = { ...newRetouch(track), ...draft.retouch };
        changeRecord(draft, 'retouch', { track, ...patch });
      } else delete draft.retouch;
    },
    history,
  );
}

/** Whether the face was found, or is being looked for. Until then, each change looks for it at the playhead. */
function isFaceKnown({ assetId = '' }: Clip, { track }: Retouch): boolean {
  const { project, trackJobs } = get();
  const job = trackJobs[trackJobKey(assetId, track)];
  return !!project.assets[assetId]?.tracks?.[track] || (!!job && job.error === undefined);
}

/**
 * The name of the track of the face nearest to the frame's middle: at the playhead, or in the clip's middle when the
 * playhead isn't on it.
 */
function faceTrackName(clip: Clip): string {
  const { playhead } = get();
  const { start, duration } = clip;
  const isOn = playhead >= start && playhead < clipEnd(clip);
  const { x, y, t } = middleFace(clip, isOn ? playhead : start + duration / 2);
  return trackName({ mode: 'marks', x, y, t });
}
