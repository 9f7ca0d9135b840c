/** The clips of the open sequence by track, as the timeline shows them. */

import { listClips } from '#shared/motion/clipTime.ts';
import type { Clip, Project, SequenceFields } from '#shared/project.ts';
import { silencedIn } from '#shared/sound/heard.ts';

type Clips = SequenceFields['clips'];

const EMPTY: readonly Clip[] = [];

let known: Clips = {};
const lanes = new Map<string, readonly Clip[]>();

/** The tracks of the clips that differ. Most edits replace a few records and leave the others in their places. */
function changedTracks(before: Clip[], now: Clip[]): Set<string> {
  const tracks = new Set<string>();
  for (let i = 0; i < Math.max(before.length, now.length); i++) {
    const [a, b] = [before[i], now[i]];
    if (a === b) continue;
    if (a) tracks.add(a.trackId);
    if (b) tracks.add(b.trackId);
  }
  return tracks;
}

/** A track's clips in order of start: the same value as long as no clip of the track changes. */
export function laneClips(clips: Clips, trackId: string): readonly Clip[] {
  if (clips !== known) {
    const now = listClips(clips);
    for (const id of changedTracks(listClips(known), now)) {
      const lane = now.filter((clip) => clip.trackId === id);
      lanes.set(
        id,
        lane.sort((a, b) => a.start - b.start),
      );
    }
    known = clips;
  }
  return lanes.get(trackId) ?? EMPTY;
}

type Sounding = Pick<Project, 'clips' | 'tracks' | 'fps'>;

let asked: Sounding | null = null;
let silenced = '';

/**
 * The ids of the sounds that are silent because the clip isn't seen for which they were placed. They are joined in one
 * string, which is quick to compare.
 */
export function silencedSounds({ clips, tracks, fps }: Sounding): string {
  if (asked?.clips !== clips || asked.tracks !== tracks) {
    const isSilenced = silencedIn({ clips, tracks, fps });
    silenced = listClips(clips)
      .flatMap((clip) => (isSilenced(clip) ? clip.id : []))
      .join(' ');
    asked = { clips, tracks, fps };
  }
  return silenced;
}
