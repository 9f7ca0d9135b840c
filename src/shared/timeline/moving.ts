/** Moving clips by hand: the copies that a copy drag leaves behind, and what makes way for the moved clips. */

import { nanoid } from 'nanoid';
import { clipMap, listClips, withClips } from '../motion/clipTime.ts';
import { snapToFrame } from '../numbers.ts';
import type { Clip, Project, SequenceFields } from '../project.ts';
import { repointed } from './clipRefs.ts';
import { cutAway, mergeSpans } from './cutting.ts';
import { clipEnd, lockedTracks, onSoundTrack, roomsOf } from './tracks.ts';

type Lanes = Pick<SequenceFields, 'tracks' | 'clips'>;

/** Leaves a copy of each clip in its place. The copies keep the sounds that were placed for the clips. */
export function leaveCopies(draft: Project, clips: Clip[]): void {
  const copies = new Map(clips.map((clip) => [clip.id, nanoid(10)]));
  for (const clip of clips) {
    const id = copies.get(clip.id)!;
    draft.clips[id] = { ...repointed(clip, (other) => copies.get(other) ?? other), id };
    draft.clips[clip.id] = repointed(clip, (other) => (copies.has(other) ? other : undefined));
  }
}

/**
 * The sequence with clips moved to where `placed` has them: what lies there makes way, and the sounds of their
 * transitions follow them.
 */
export function withMoved(sequence: SequenceFields, placed: Clip[]): Lanes {
  const moved = new Map(placed.map((clip) => [clip.id, clip]));
  const taken = new Map(
    sequence.tracks.map(({ id }) => {
      const here = placed.filter((clip) => clip.trackId === id);
      return [id, mergeSpans(here.map((clip) => ({ start: clip.start, end: clipEnd(clip) })))];
    }),
  );
  const clips = listClips(sequence.clips).map((clip) => moved.get(clip.id) ?? clip);
  const spansOf = ({ id, trackId }: Clip) => (moved.has(id) ? [] : (taken.get(trackId) ?? []));
  const left = clipMap(cutAway(clips, spansOf, sequence).flat());
  return withSounds({ ...sequence, clips: left }, sequence.clips, placed);
}

/** Moves the sounds of transitions as far as their clips, to another track where their own has no room. */
function withSounds(sequence: SequenceFields, before: SequenceFields['clips'], placed: Clip[]): Lanes {
  const moved = new Set(placed.map((clip) => clip.id));
  const locked = lockedTracks(sequence);
  const sounds = placed.flatMap(({ id, start, transitionIn }) => {
    const sound = sequence.clips[transitionIn?.soundClip ?? ''];
    const by = start - before[id]!.start;
    if (!sound || !by || moved.has(sound.id) || locked.has(sound.trackId)) return [];
    return { ...sound, start: snapToFrame(sound.start + by, sequence.fps) };
  });
  if (!sounds.length) return sequence;

  const moving = new Set(sounds.map((sound) => sound.id));
  const rooms = roomsOf(listClips(sequence.clips).filter((clip) => !moving.has(clip.id)));
  const lanes = { ...sequence, tracks: [...sequence.tracks] };
  const beside = sounds.map((sound) => onSoundTrack(lanes, rooms, sound));
  return { ...lanes, clips: withClips(sequence.clips, beside) };
}
