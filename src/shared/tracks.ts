/** Tracks and the room on them: which clips fit where. */

import { current, type Draft, isDraft } from 'immer';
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
type Clips = Pick<SequenceFields, 'clips'>;
type Lanes = Clips & Pick<SequenceFields, 'tracks'>;

/** The shortest a piece of a clip may be: one frame. */
export function shortest({ fps }: Pick<SequenceFields, 'fps'>): number {
  return 1 / fps - TOUCH;
}

export function clipEnd(clip: Pick<Clip, 'start' | 'duration'>): number {
  return clip.start + clip.duration;
}

export function trackClips(project: Clips, trackId: string): Clip[] {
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

export function overlaps(clip: Clip, from: number, to: number): boolean {
  return clip.start < to - TOUCH && clipEnd(clip) > from + TOUCH;
}

/** Whether nothing on the track lies between the two times. */
export function isFree(project: Clips, trackId: string, from: number, to: number): boolean {
  for (const id in project.clips) {
    const clip = project.clips[id]!;
    if (clip.trackId === trackId && overlaps(clip, from, to)) return false;
  }
  return true;
}

/** The start nearest to `desired` where a clip of that length fits on the track. */
export function findFreeStart(project: Clips, trackId: string, desired: number, duration: number): number {
  const others = trackClips(project, trackId);
  if (desired >= -TOUCH && !others.some((clip) => overlaps(clip, desired, desired + duration)))
    return Math.max(0, desired);

  let end = 0;
  const roomBefore = others.map((clip) => {
    const room = clip.start - end;
    end = clipEnd(clip);
    return room;
  });
  let best = Number.POSITIVE_INFINITY;
  const consider = (start: number, room = Number.POSITIVE_INFINITY) => {
    if (room >= duration - TOUCH && Math.abs(start - desired) < Math.abs(best - desired)) best = start;
  };
  consider(0, roomBefore[0]);
  for (const [place, clip] of others.entries()) {
    consider(clipEnd(clip), roomBefore[place + 1]);
    consider(clip.start - duration, roomBefore[place]);
  }
  return Math.max(0, best);
}

/** What lies on each track: a change that places many clips asks for room on one row instead of the whole timeline. */
export type Rows = Map<string, Clips>;

export function rowOf(rows: Rows, trackId: string): Clips {
  const row = rows.get(trackId) ?? { clips: {} };
  rows.set(trackId, row);
  return row;
}

export function addToRow(rows: Rows, clip: Clip): void {
  rowOf(rows, clip.trackId).clips[clip.id] = clip;
}

export function rowsOf(clips: Clip[]): Rows {
  const rows: Rows = new Map();
  for (const clip of clips) addToRow(rows, clip);
  return rows;
}

/** The empty stretch around a time, when a clip follows it. */
export function gapAt(project: Clips, trackId: string, time: number): Span | null {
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

/** The record a draft stands for at this moment, to make another clip of. */
export function plainClip(clip: Clip): Clip {
  return isDraft(clip) ? current(clip as Draft<Clip>) : clip;
}

/** A draft's clips as they are at this moment, without making a draft of each. */
export function clipsNow({ clips }: Clips): Clip[] {
  return Object.values(isDraft(clips) ? current(clips as Draft<Clips['clips']>) : clips);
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

/** The first unlocked sound track that is free between two times, or a new one below the others. */
export function soundTrackFor(draft: Lanes, rows: Rows, from: number, to: number): Track {
  const free = draft.tracks.find(
    (track) => track.kind === 'audio' && !track.locked && isFree(rowOf(rows, track.id), track.id, from, to),
  );
  return free ?? ensureTrack(draft, 'audio', 'bottom');
}

/** Removes empty tracks from the top of each group down; one of each kind stays. */
export function cleanupTracks(draft: Lanes): void {
  const used = new Set(clipsNow(draft).map((clip) => clip.trackId));
  for (const kind of ['visual', 'audio'] as const) {
    let left = draft.tracks.filter((track) => track.kind === kind).length;
    for (const track of draft.tracks.filter((one) => one.kind === kind && !used.has(one.id))) {
      if (left <= 1) break;
      draft.tracks.splice(draft.tracks.indexOf(track), 1);
      left--;
    }
  }
}
