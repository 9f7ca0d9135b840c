/** Edits after which later clips move, and with them the sounds that belong to them. */

import { clipMap, listClips } from '../motion/clipTime.ts';
import { piece, secondAt, timeOfSecond } from '../motion/ramp.ts';
import type { Clip, SequenceFields } from '../project.ts';
import { soundsFor, withoutStrays } from './clipRefs.ts';
import { clipEnd, clipMapNow, lockedTracks, nearFrame, onSoundTrack, roomsOf } from './tracks.ts';

/** The clips that sounds were taken out of or placed for, by the sounds' ids. */
export function ownersOfSounds(clips: SequenceFields['clips']): Map<string, Clip> {
  const owners = new Map<string, Clip>();
  for (const clip of listClips(clips)) {
    for (const id of soundsFor(clip)) owners.set(id, clip);
    const video = clips[clip.linkedTo ?? ''];
    if (video) owners.set(clip.id, video);
  }
  return owners;
}

/** Records of changed and new clips by their ids; null for a clip that goes. */
export type Changes = ReadonlyMap<string, Clip | null>;

/**
 * Changes and adds clips, and moves the others to where `startOf` has them begin. A sound that belongs to a clip goes
 * exactly as far as it does, whatever moves on its own track, and to another track where it has no room. With a clip
 * that goes, the sounds go that were placed for it.
 */
export function changeClips(
  draft: SequenceFields,
  changes: Changes,
  startOf = ({ start }: Clip): number => start,
): void {
  const before = clipMapNow(draft);
  const lost = [...changes].flatMap(([id, clip]) => (clip ? [] : (before[id] ?? [])));
  const gone = new Set(lost.flatMap((clip) => [clip.id, ...soundsFor(clip)]));
  const left = listClips(before).filter((clip) => !gone.has(clip.id));
  const added = [...changes.values()].filter((clip) => clip !== null && !(clip.id in before)) as Clip[];

  const locked = lockedTracks(draft);
  const owners = ownersOfSounds(before);
  const ownerOf = ({ id, trackId }: Clip) => {
    const owner = locked.has(trackId) ? undefined : owners.get(id);
    return owner && !gone.has(owner.id) ? owner : undefined;
  };
  const next = (clip: Clip, owner?: Clip) =>
    changes.get(clip.id) ??
    startingAt(clip, owner ? startBeside(clip, owner, changes.get(owner.id), startOf) : startOf(clip), draft.fps);

  const after = new Map<string, Clip>();
  const disturbed = new Set(added.map((clip) => clip.trackId));
  for (const clip of left) {
    if (ownerOf(clip)) continue;
    after.set(clip.id, next(clip));
    if (after.get(clip.id) !== clip) disturbed.add(clip.trackId);
  }
  const staying: Clip[] = [];
  const going: Clip[] = [];
  for (const sound of left) {
    const owner = ownerOf(sound);
    if (!owner) continue;
    const moved = next(sound, owner);
    if (moved !== sound) going.push(moved);
    else if (disturbed.has(sound.trackId)) staying.push(sound);
    else after.set(sound.id, sound);
  }
  const sounds = [...staying, ...going.sort((a, b) => a.start - b.start)];
  const rooms = roomsOf(sounds.length ? [...after.values(), ...added] : []);
  for (const sound of sounds) after.set(sound.id, onSoundTrack(draft, rooms, sound));

  const list = [...left.map(({ id }) => after.get(id)!), ...added];
  draft.clips = clipMap(gone.size ? list.map((clip) => withoutStrays(clip, (id) => !gone.has(id))) : list);
}

/** Where a sound begins that goes with its clip, which moves to where `startOf` has it or has `changed` by itself. */
function startBeside(
  sound: Clip,
  owner: Clip,
  changed: Clip | null | undefined,
  startOf: (clip: Clip) => number,
): number {
  if (!changed) return sound.start + startOf(owner) - owner.start;
  if (sound.id === owner.transitionIn?.soundClip) return sound.start + changed.start - owner.start;
  return timeOfSecond(changed, secondAt(owner, sound.start));
}

/** The clip beginning at that time, without what would lie before 0. */
function startingAt(clip: Clip, t: number, fps: number): Clip {
  const start = nearFrame(t, fps);
  if (start === clip.start) return clip;
  const isCut = start < 0 && clip.duration + start >= 1 / fps;
  const kept = isCut ? piece(clip, clip.start - start, clipEnd(clip)) : clip;
  return { ...kept, start: Math.max(0, start) };
}

/** Adds clips that have been given their places. */
export function addClips(draft: SequenceFields, clips: Clip[]): void {
  draft.clips = clipMap([...listClips(clipMapNow(draft)), ...clips]);
}
