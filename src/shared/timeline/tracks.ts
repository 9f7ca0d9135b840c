/**
 * Tracks and the free room on them: which clips fit where. In this folder, a `draft` is the project inside `edit`, or a copy
 * like `{ ...project }`: functions replace its fields, and never change what was in them.
 */

import { countWhile } from '../binarySearch.ts';
import { groupBy } from '../groupBy.ts';
import { listClips } from '../motion/clipTime.ts';
import { timeOfSecond } from '../motion/ramp.ts';
import { clamp, snapToFrame } from '../numbers.ts';
import {
  type Asset,
  type Clip,
  type ClipKind,
  newTrack,
  type Project,
  type SequenceFields,
  type Track,
  type TrackKind,
} from '../project.ts';
import { seqClips, seqDuration } from './sequences.ts';

/** Two clips touch without overlapping when their edges are this close, in seconds. */
export const TOUCH = 1e-6;

export type Span = { start: number; end: number };
type Clips = Pick<SequenceFields, 'clips'>;
type Lanes = Clips & Pick<SequenceFields, 'tracks'>;

/** The shortest a piece of a clip may be: one frame. */
export function minClipDuration({ fps }: Pick<SequenceFields, 'fps'>): number {
  return 1 / fps - TOUCH;
}

export function clipEnd(clip: Pick<Clip, 'start' | 'duration'>): number {
  return clip.start + clip.duration;
}

export function spanOf(clip: Pick<Clip, 'start' | 'duration'>): Span {
  return { start: clip.start, end: clipEnd(clip) };
}

/** The frame's exact time where `t` only misses it by a rounding error; otherwise `t`. */
export function snapIfOnFrame(t: number, fps: number): number {
  const frame = snapToFrame(t, fps);
  return Math.abs(frame - t) <= TOUCH ? frame : t;
}

/** The index of the first span that ends after a time, of spans in order. */
export function spanAfter(spans: readonly Span[], t: number): number {
  return countWhile(spans, ({ end }) => end <= t);
}

/** The clips of each track, in order of start. */
function clipsByTrack(clips: readonly Clip[]): Map<string, Clip[]> {
  const rows = groupBy(clips, ({ trackId }) => trackId);
  for (const row of rows.values()) row.sort((a, b) => a.start - b.start);
  return rows;
}

const knownRows = new WeakMap<SequenceFields['clips'], Map<string, Clip[]>>();

/** A track's clips in order of start. They are kept with the clips' map. */
export function trackClips({ clips }: Clips, trackId: string): readonly Clip[] {
  const rows = knownRows.get(clips) ?? clipsByTrack(listClips(clips));
  knownRows.set(clips, rows);
  return rows.get(trackId) ?? [];
}

export function kindOfTrack(kind: ClipKind): TrackKind {
  return kind === 'audio' ? 'audio' : 'visual';
}

export function trackAccepts(track: Track, kind: ClipKind): boolean {
  return track.kind === kindOfTrack(kind);
}

/**
 * The bottom visual track, which the magnet keeps free of gaps. Moving backgrounds and the lines
 * of talks may lie on tracks below it.
 */
export function mainTrackId(project: Lanes): string | undefined {
  const visual = project.tracks.filter(({ kind }) => kind === 'visual');
  return (visual.findLast(({ id }) => !canLieBelow(project, id)) ?? visual.at(-1))?.id;
}

function canLieBelow(project: Clips, trackId: string): boolean {
  const clips = trackClips(project, trackId);
  return clips.length > 0 && clips.every(({ ui, heardIn }) => ui?.kind === 'bg' || !!heardIn);
}

export function lockedTracks(project: Pick<Project, 'tracks'>): Set<string> {
  return new Set(project.tracks.filter((track) => track.locked).map((track) => track.id));
}

/**
 * Returns whether what is done to one clip may change another along with it. What lies on a locked track is finished, and
 * changes only when a clip on that track was pressed itself.
 */
export function changesWith(project: Pick<Project, 'tracks'>, { trackId }: Clip): (other: Clip) => boolean {
  const locked = lockedTracks(project);
  return (other) => other.trackId === trackId || !locked.has(other.trackId);
}

export function hiddenTracks(project: Lanes): Set<string> {
  return new Set(project.tracks.filter((track) => track.hidden).map((track) => track.id));
}

/** The longest a clip may be on the timeline with its in-point and speed. */
export function maxClipDuration(clip: Clip, asset: Asset | undefined, project?: Project): number {
  if (clip.nest) {
    const clips = project && seqClips(project, clip.nest.seqId);
    return clips ? Math.max(clip.duration, seqDuration(clips) - clip.offset) : Number.POSITIVE_INFINITY;
  }
  if (!asset || asset.kind === 'image' || clip.kind === 'text' || clip.kind === 'adjust')
    return Number.POSITIVE_INFINITY;
  return Math.max(0, timeOfSecond(clip, asset.duration) - clip.start);
}

/** Whether any of a clip lies between two times. One that only touches them doesn't. */
export function clipOverlaps(clip: Pick<Clip, 'start' | 'duration'>, from: number, to: number): boolean {
  return clip.start < to - TOUCH && clipEnd(clip) > from + TOUCH;
}

/** Whether nothing on the track lies between the two times. */
export function isFree(project: Clips, trackId: string, from: number, to: number): boolean {
  return !trackClips(project, trackId).some((clip) => clipOverlaps(clip, from, to));
}

/** The start nearest to `desired` where a clip of that length fits on the track. */
export function findFreeStart(project: Clips, trackId: string, desired: number, duration: number): number {
  return nearestRoom(roomBetween(trackClips(project, trackId)), desired, duration);
}

/** The free stretches of each track, in order. Whoever places many clips takes their room out of them one by one. */
export type Rooms = Map<string, Span[]>;

/** Stretches shorter than `least` seconds are left out. */
export function roomsOf(clips: readonly Clip[], least = TOUCH): Rooms {
  return new Map([...clipsByTrack(clips)].map(([trackId, row]) => [trackId, roomBetween(row, least)]));
}

/** The stretches between clips in order. The last one has no end. */
function roomBetween(row: readonly Clip[], least = TOUCH): Span[] {
  const free: Span[] = [];
  let end = 0;
  for (const clip of row) {
    if (clip.start - end >= least) free.push({ start: end, end: clip.start });
    end = Math.max(end, clipEnd(clip));
  }
  return [...free, { start: end, end: Number.POSITIVE_INFINITY }];
}

function roomOn(rooms: Rooms, trackId: string): Span[] {
  const room = rooms.get(trackId) ?? roomBetween([]);
  rooms.set(trackId, room);
  return room;
}

export function hasRoom(rooms: Rooms, trackId: string, from: number, to: number): boolean {
  const room = roomOn(rooms, trackId);
  const { start, end } = room[spanAfter(room, from + TOUCH)]!;
  return start <= from + TOUCH && end >= to - TOUCH;
}

/** Takes the room of a clip out of the free stretches, and returns the clip. */
export function takeRoom(rooms: Rooms, clip: Clip): Clip {
  const room = roomOn(rooms, clip.trackId);
  const at = spanAfter(room, clip.start + TOUCH);
  const { start, end } = room[at]!;
  const left = [
    { start, end: clip.start },
    { start: clipEnd(clip), end },
  ];
  room.splice(at, 1, ...left.filter((stretch) => stretch.end - stretch.start > TOUCH));
  return clip;
}

/** The same for the clip moved to the start nearest to `desired` where it fits. */
export function takeNearestRoom(rooms: Rooms, clip: Clip, desired: number): Clip {
  return takeRoom(rooms, { ...clip, start: nearestRoom(roomOn(rooms, clip.trackId), desired, clip.duration) });
}

function nearestRoom(room: readonly Span[], desired: number, duration: number): number {
  const fits = ({ start, end }: Span) => end - start >= duration - TOUCH;
  const startIn = ({ start, end }: Span) => clamp(desired, start, Math.max(start, end - duration));
  const at = spanAfter(room, desired);
  let next = at;
  while (!fits(room[next]!)) next++;
  const later = startIn(room[next]!);
  const away = Math.abs(later - desired);
  for (let i = at - 1; i >= 0 && desired - room[i]!.end + duration <= away; i--)
    if (fits(room[i]!)) return startIn(room[i]!);
  return later;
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

/** Adds a track at the top or bottom of its group, also where another one is empty. Visual tracks come first in the list. */
export function ensureTrack(draft: Lanes, kind: TrackKind, where: 'top' | 'bottom'): Track {
  const track = newTrack(kind);
  const firstAudio = draft.tracks.findIndex((other) => other.kind === 'audio');
  const border = firstAudio < 0 ? draft.tracks.length : firstAudio;
  const at = kind === 'visual' ? (where === 'top' ? 0 : border) : where === 'top' ? border : draft.tracks.length;
  draft.tracks = draft.tracks.toSpliced(at, 0, track);
  return track;
}

/** The first unlocked sound track that is free between two times, or a new one below the others. */
export function soundTrackFor(draft: Lanes, rooms: Rooms, from: number, to: number, preferred = ''): Track {
  const isOpen = (track: Track) => track.kind === 'audio' && !track.locked && hasRoom(rooms, track.id, from, to);
  const own = draft.tracks.find(({ id }) => id === preferred);
  return (own && isOpen(own) ? own : draft.tracks.find(isOpen)) ?? ensureTrack(draft, 'audio', 'bottom');
}

/** Takes room for a sound clip, on another track where its own has none, and returns the clip as it lies there. */
export function placeOnSoundTrack(draft: Lanes, rooms: Rooms, sound: Clip): Clip {
  const track = soundTrackFor(draft, rooms, sound.start, clipEnd(sound), sound.trackId);
  return takeRoom(rooms, { ...sound, trackId: track.id });
}

/** Removes empty tracks from the top of each group down; one of each kind stays. */
export function cleanupTracks(draft: Lanes): void {
  const used = new Set(listClips(draft.clips).map((clip) => clip.trackId));
  for (const kind of ['visual', 'audio'] as const) {
    const group = draft.tracks.filter((track) => track.kind === kind);
    const empty = group.filter((track) => !used.has(track.id));
    const gone = empty.length < group.length ? empty : empty.slice(0, -1);
    if (gone.length) draft.tracks = draft.tracks.filter((track) => !gone.includes(track));
  }
}
