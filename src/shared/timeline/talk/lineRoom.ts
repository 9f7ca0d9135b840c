/** Makes room for lines that have moved with their talk: none may overlap another clip, or be hidden behind its talk. */

import { withClips } from '../../motion/clipTime.ts';
import { piece } from '../../motion/ramp.ts';
import type { Clip, SequenceFields } from '../../project.ts';
import { clipEnd, ensureTrack, hasRoom, minClipDuration, type Rooms, TOUCH, takeRoom, trackClips } from '../tracks.ts';
import { followsTalk } from './talk.ts';

type Clips = SequenceFields['clips'];

/** Seconds by which a line can overlap the next one because both were put on whole frames. */
const ROUNDED = 0.05;

/** Returns whether a line is hidden behind the picture of its talk. */
function isHiddenIn({ tracks }: SequenceFields): (line: Clip, clips: Clips) => boolean {
  const rank = new Map(tracks.map(({ id }, i) => [id, i]));
  return ({ trackId, heardIn }, clips) => {
    const talk = clips[heardIn ?? ''];
    return talk?.kind === 'video' && (rank.get(talk.trackId) ?? 0) < (rank.get(trackId) ?? 0);
  };
}

function isInPlace(clip: Clip, { clips }: SequenceFields): boolean {
  const was = clips[clip.id];
  if (was?.heardIn !== clip.heardIn) return false;
  return was?.trackId === clip.trackId && was.start === clip.start && was.duration === clip.duration;
}

/** Moves lines that are in the way of changed clips, or have changed and find no room, to a new track on top. */
export function makeRoomForLines(draft: SequenceFields, before: SequenceFields, changed: readonly Clip[]): void {
  const moved = changed.flatMap(({ id }) => draft.clips[id] ?? []).filter((clip) => !isInPlace(clip, before));
  if (!moved.length) return;
  const known = new Set(draft.tracks.map(({ id }) => id));
  const isHidden = isHiddenIn(draft);
  const wasHidden = ({ id }: Clip) => !!before.clips[id] && isHidden(before.clips[id], before.clips);
  /** The lines that leave their track. */
  const away = new Set<Clip>(
    moved
      .filter(followsTalk)
      .filter((line) => !known.has(line.trackId) || (isHidden(line, draft.clips) && !wasHidden(line))),
  );
  /** Those that overlap the next one only by rounding: they end where it begins. */
  const shorter: Clip[] = [];
  for (const trackId of new Set(moved.map((clip) => clip.trackId))) {
    let last: Clip | undefined;
    for (const clip of trackClips(draft, trackId)) {
      if (away.has(clip)) continue;
      const over = last ? clipEnd(last) - clip.start : 0;
      if (last && over > TOUCH) {
        const canEnd = over <= ROUNDED && last.duration - over >= minClipDuration(draft);
        if (followsTalk(last) && canEnd) shorter.push(piece(last, last.start, clip.start));
        else if (followsTalk(clip)) {
          away.add(clip);
          continue;
        } else if (followsTalk(last)) away.add(last);
      }
      last = clip;
    }
  }

  const rooms: Rooms = new Map();
  const newTracks: string[] = [];
  const displaced = [...away].map((line) => {
    let trackId = newTracks.find((id) => hasRoom(rooms, id, line.start, clipEnd(line)));
    if (trackId === undefined) {
      trackId = ensureTrack(draft, 'visual', 'top').id;
      newTracks.push(trackId);
    }
    return takeRoom(rooms, { ...line, trackId });
  });
  const ended = shorter.filter(({ id }) => !away.has(draft.clips[id]!));
  draft.clips = withClips(draft.clips, [...ended, ...displaced]);
}
