/** Tracks and the room on them: which clips fit where, and making room by clearing, cutting and moving. */

import { current, type Draft, isDraft } from 'immer';
import { nanoid } from 'nanoid';
import { repointed } from './clipRefs.ts';
import { footageTime, meanSpeed, subRamp } from './motion/ramp.ts';
import {
  type Asset,
  type Clip,
  type ClipKind,
  newTrack,
  type Project,
  type SequenceFields,
  type Track,
  type TrackKind,
} from './project.ts';
import { seqClips, seqDuration } from './sequences.ts';

/** Two clips touch without overlapping when their edges are this close, in seconds. */
export const TOUCH = 1e-6;

export type Span = { start: number; end: number };
type Lanes = Pick<SequenceFields, 'tracks' | 'clips'>;
type Timed = Lanes & Pick<SequenceFields, 'fps'>;

/** The shortest a piece of a clip may be: one frame. */
export function shortest({ fps }: Pick<SequenceFields, 'fps'>): number {
  return 1 / fps - TOUCH;
}

export function clipEnd(clip: Pick<Clip, 'start' | 'duration'>): number {
  return clip.start + clip.duration;
}

export function trackClips(project: Lanes, trackId: string): Clip[] {
  return Object.values(project.clips)
    .filter((clip) => clip.trackId === trackId)
    .sort((a, b) => a.start - b.start);
}

export function kindOfTrack(kind: ClipKind): TrackKind {
  return kind === 'audio' ? 'audio' : 'visual';
}

export function trackAccepts(track: Track, kind: ClipKind): boolean {
  return track.kind === kindOfTrack(kind);
}

/** The bottom visual track, which the magnet keeps free of gaps. */
export function mainTrackId(project: Lanes): string | undefined {
  return project.tracks.findLast((track) => track.kind === 'visual')?.id;
}

export function lockedTracks(project: Lanes): Set<string> {
  return new Set(project.tracks.filter((track) => track.locked).map((track) => track.id));
}

/** The longest a clip may be on the timeline with its in-point and speed. */
export function maxClipDuration(clip: Clip, asset: Asset | undefined, project?: Project): number {
  if (clip.nest) {
    const clips = project && seqClips(project, clip.nest.seqId);
    return clips ? Math.max(clip.duration, seqDuration(clips) - clip.offset) : Number.POSITIVE_INFINITY;
  }
  if (!asset || asset.kind === 'image' || clip.kind === 'text' || clip.kind === 'adjust')
    return Number.POSITIVE_INFINITY;
  return Math.max(0, (asset.duration - clip.offset) / clip.speed);
}

function overlaps(clip: Clip, from: number, to: number, tolerance: number): boolean {
  return clip.start < to - tolerance && clipEnd(clip) > from + tolerance;
}

/** Whether nothing on the track lies between the two times. */
export function isFree(project: Lanes, trackId: string, from: number, to: number, tolerance = TOUCH): boolean {
  for (const id in project.clips) {
    const clip = project.clips[id]!;
    if (clip.trackId === trackId && overlaps(clip, from, to, tolerance)) return false;
  }
  return true;
}

/** The start nearest to `desired` where a clip of that length fits on the track. */
export function findFreeStart(project: Lanes, trackId: string, desired: number, duration: number): number {
  const others = trackClips(project, trackId);
  const fits = (start: number) =>
    start >= -TOUCH && others.every((clip) => !overlaps(clip, start, start + duration, TOUCH));
  if (fits(desired)) return Math.max(0, desired);

  let best = desired;
  let distance = Number.POSITIVE_INFINITY;
  for (const start of [0, ...others.flatMap((clip) => [clipEnd(clip), clip.start - duration])]) {
    const away = Math.abs(start - desired);
    if (away < distance && fits(start)) {
      best = start;
      distance = away;
    }
  }
  return Math.max(0, best);
}

/** The empty stretch around a time, when a clip follows it. */
export function gapAt(project: Lanes, trackId: string, time: number): Span | null {
  let start = 0;
  let end = Number.POSITIVE_INFINITY;
  for (const clip of trackClips(project, trackId)) {
    const clipsEnd = clipEnd(clip);
    if (clip.start - TOUCH <= time && time < clipsEnd - TOUCH) return null;
    if (clipsEnd <= time + TOUCH) start = Math.max(start, clipsEnd);
    if (clip.start >= time - TOUCH) end = Math.min(end, clip.start);
  }
  return end === Number.POSITIVE_INFINITY || end - start <= TOUCH ? null : { start, end };
}

type Piece = Pick<Clip, 'start' | 'duration' | 'offset' | 'speed' | 'ramp'>;

/** What a clip is when only its part between two timeline times is kept. The only way to cut. */
export function piece(clip: Clip, from: number, to: number): Piece {
  const cut = { start: from, duration: to - from, offset: footageTime(clip, from) };
  if (!clip.ramp?.length) return { ...cut, speed: clip.speed };
  const ramp = subRamp(clip.ramp, (from - clip.start) / clip.duration, (to - clip.start) / clip.duration);
  return { ...cut, speed: meanSpeed(ramp), ramp };
}

/** The record a draft stands for at this moment, to make another clip of. */
export function plainClip(clip: Clip): Clip {
  return isDraft(clip) ? current(clip as Draft<Clip>) : clip;
}

/**
 * Makes new clips of what a cut at `at` leaves on its right side; the clips themselves stay as they are. Sounds stay
 * tied to their videos when both are cut.
 */
export function rightPieces(draft: Lanes, clips: Clip[], at: number): Clip[] {
  const ids = new Map(clips.map((clip) => [clip.id, nanoid(10)]));
  return clips.map((clip) => {
    const { transitionIn, ...kept } = plainClip(clip);
    const rest = repointed(kept, (id) => ids.get(id));
    if (clip.linkedTo && !ids.has(clip.linkedTo)) delete rest.linkedTo;
    Object.assign(rest, piece(clip, at, clipEnd(clip)), { id: ids.get(clip.id), fadeIn: 0 });
    draft.clips[rest.id] = rest;
    return rest;
  });
}

export function keepLeft(clip: Clip, to: number): void {
  Object.assign(clip, piece(clip, clip.start, to), { fadeOut: 0 });
}

export function keepRight(clip: Clip, from: number): void {
  Object.assign(clip, piece(clip, from, clipEnd(clip)), { fadeIn: 0 });
}

/** Adds a track at the top or bottom of its group; visual tracks come first in the list. */
export function ensureTrack(draft: Lanes, kind: TrackKind, where: 'top' | 'bottom'): Track {
  const track = newTrack(kind);
  const firstAudio = draft.tracks.findIndex((other) => other.kind === 'audio');
  const border = firstAudio < 0 ? draft.tracks.length : firstAudio;
  const at = kind === 'visual' ? (where === 'top' ? 0 : border) : where === 'top' ? border : draft.tracks.length;
  draft.tracks.splice(at, 0, track);
  return draft.tracks[at]!;
}

/** Removes empty tracks from the top of each group down; one of each kind stays. */
export function cleanupTracks(draft: Lanes): void {
  const used = new Set(Object.values(draft.clips).map((clip) => clip.trackId));
  for (const kind of ['visual', 'audio'] as const) {
    let left = draft.tracks.filter((track) => track.kind === kind).length;
    for (const track of draft.tracks.filter((one) => one.kind === kind && !used.has(one.id))) {
      if (left <= 1) break;
      draft.tracks.splice(draft.tracks.indexOf(track), 1);
      left--;
    }
  }
}

/** Clears a stretch of one track, leaving alone the clips in `keep`. */
export function overwriteInDraft(draft: Timed, trackId: string, from: number, to: number, keep: string[]): void {
  for (const clip of trackClips(draft, trackId)) {
    const end = clipEnd(clip);
    if (keep.includes(clip.id) || end <= from + TOUCH || clip.start >= to - TOUCH) continue;
    const before = from - clip.start >= shortest(draft);
    const after = end - to >= shortest(draft);
    if (after) {
      if (before) rightPieces(draft, [clip], to);
      else {
        keepRight(clip, to);
        delete clip.transitionIn;
      }
    }
    if (before) keepLeft(clip, from);
    else if (!after) delete draft.clips[clip.id];
  }
}

/** Moves everything from `time` on later by `gap` on every unlocked track, cutting what lies across it. */
export function openGapInDraft(draft: SequenceFields, time: number, gap: number): void {
  if (!(gap > 0)) return;
  const locked = lockedTracks(draft);
  const across: Clip[] = [];
  for (const clip of Object.values(draft.clips)) {
    if (locked.has(clip.trackId)) continue;
    if (time - clip.start < shortest(draft)) clip.start += gap;
    else if (clipEnd(clip) > time + TOUCH) across.push(clip);
  }
  const long = across.filter((clip) => clipEnd(clip) - time >= shortest(draft));
  for (const rest of rightPieces(draft, long, time)) rest.start = time + gap;
  for (const clip of across) keepLeft(clip, time);
  for (const [at, marker] of (draft.markers ?? []).entries()) {
    if (marker >= time - TOUCH) draft.markers![at] = marker + gap;
  }
}
