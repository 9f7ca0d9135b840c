/** Moving clips: the copies that a copy drag leaves behind, and how a move ends. */

import { type Draft, isDraft, original } from 'immer';
import { nanoid } from 'nanoid';
import { repointed } from './clipRefs.ts';
import { type Clip, type Project, snapToFrame } from './project.ts';
import { clipEnd, ensureTrack, isFree, lockedTracks, overwriteInDraft, plainClip, TOUCH } from './tracks.ts';

/** Leaves a copy of each clip in its place. The copies keep the sounds that were placed for the clips. */
export function leaveCopies(draft: Project, clips: Clip[]): void {
  const copies = new Map(clips.map((clip) => [clip.id, nanoid(10)]));
  for (const clip of clips) {
    const id = copies.get(clip.id)!;
    draft.clips[id] = { ...repointed(clip, (other) => copies.get(other) ?? other), id };
    draft.clips[clip.id] = repointed(clip, (other) => (copies.has(other) ? other : undefined));
  }
}

/** The clips that stay while others move, by track. */
function staying(clips: Project['clips'], moved: ReadonlySet<string>): Map<string, Clip[]> {
  const stay = new Map<string, Clip[]>();
  const plain = isDraft(clips) ? original(clips as Draft<Project['clips']>) : clips;
  for (const clip of Object.values(plain ?? clips)) {
    if (moved.has(clip.id)) continue;
    const list = stay.get(clip.trackId);
    if (list) list.push(clip);
    else stay.set(clip.trackId, [clip]);
  }
  return stay;
}

/**
 * Ends a move: what lies under the moved clips makes way, and the sounds of their transitions follow them. `before`
 * are the moved clips as they were.
 */
export function settleMove(draft: Project, before: Clip[]): void {
  const moved = new Set(before.map((clip) => clip.id));
  const stay = staying(draft.clips, moved);
  for (const id of moved) {
    const clip = draft.clips[id];
    if (!clip) continue;
    const { trackId, start } = clip;
    const end = clipEnd(clip);
    // Clearing a track makes a draft of every clip, so it is done only where something lies.
    if (stay.get(trackId)?.some((other) => other.start < end - TOUCH && clipEnd(other) > start + TOUCH))
      overwriteInDraft(draft, trackId, start, end, [...moved]);
  }
  for (const clip of before) takeSoundAlong(draft, clip, moved);
}

/** Moves the sound of a clip's transition as far as the clip moved, to another track where its own has no room. */
function takeSoundAlong(draft: Project, before: Clip, moved: ReadonlySet<string>): void {
  const clip = draft.clips[before.id];
  const sound = draft.clips[clip?.transitionIn?.soundClip ?? ''];
  if (!clip || !sound || clip.start === before.start || moved.has(sound.id)) return;
  const locked = lockedTracks(draft);
  if (locked.has(sound.trackId)) return;

  const kept = plainClip(sound);
  const start = snapToFrame(kept.start + clip.start - before.start, draft.fps);
  delete draft.clips[kept.id];
  const own = draft.tracks.filter((track) => track.id === kept.trackId);
  const others = draft.tracks.filter((track) => track.kind === 'audio' && !locked.has(track.id));
  const free = [...own, ...others].find((track) => isFree(draft, track.id, start, start + kept.duration));
  const { id } = free ?? ensureTrack(draft, 'audio', 'bottom');
  draft.clips[kept.id] = { ...kept, start, trackId: id };
}
