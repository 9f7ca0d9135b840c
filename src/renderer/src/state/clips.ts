/** The editing commands on clips: speed, splitting, deleting, copying, trimming to the playhead, and attributes. */

import { nanoid } from 'nanoid';
import { repointed } from '#shared/clipRefs.ts';
import type { Grade } from '#shared/color/grade.ts';
import { type Asset, type Clip, newClip, type Project, snapToFrame, type Transform } from '#shared/project.ts';
import type { TextStyle } from '#shared/text/style.ts';
import {
  cleanupTracks,
  clipEnd,
  ensureTrack,
  findFreeStart,
  isFree,
  keepLeft,
  kindOfTrack,
  lockedTracks,
  mainTrackId,
  rightPieces,
  shortest,
  TOUCH,
  trackClips,
} from '#shared/tracks.ts';
import { edit, get, seek, select } from './core.ts';
import { canNest } from './sequences.ts';

const MIN_SPEED = 0.1;
const MAX_SPEED = 10;
const MAX_VOLUME = 4;

type Attributes = { transform: Transform; volume: number; text?: TextStyle; color?: Grade };

let clipboard: { clips: Clip[]; assets: Asset[] } = { clips: [], assets: [] };
let attributes: Attributes | null = null;

function existing(ids: string[]): Clip[] {
  const { clips } = get().project;
  return ids.flatMap((id) => clips[id] ?? []);
}

/** The selected clips that may be changed: those not on a locked track. */
export function selectedClips(): Clip[] {
  const { project, selection } = get();
  const locked = lockedTracks(project);
  return existing(selection).filter((clip) => !locked.has(clip.trackId));
}

/** Runs a change on the drafts of the given clips, as one undo step. */
function editEach(clips: Clip[], change: (clip: Clip, draft: Project) => void): void {
  if (!clips.length) return;
  edit((draft) => {
    for (const { id } of clips) change(draft.clips[id]!, draft);
  });
}

export function updateClip(id: string, patch: Partial<Clip>, history = true): void {
  edit((draft) => {
    const clip = draft.clips[id];
    if (clip) Object.assign(clip, patch);
  }, history);
}

/** Moves the clips of a track that start at or after `from`. */
export function shiftAfter(draft: Project, trackId: string, from: number, by: number, except?: string): void {
  for (const clip of trackClips(draft, trackId)) {
    if (clip.id !== except && clip.start >= from - TOUCH) clip.start = Math.max(0, clip.start + by);
  }
}

/** Constant speed; the clips after it on its track move with its end. */
export function setSpeed(id: string, speed: number): void {
  const clip = get().project.clips[id];
  if (!clip || clip.kind === 'image' || clip.kind === 'text' || clip.kind === 'adjust' || clip.nest) return;
  edit((draft) => {
    const changed = draft.clips[id]!;
    const end = clipEnd(clip);
    delete changed.ramp;
    changed.speed = Math.min(MAX_SPEED, Math.max(MIN_SPEED, speed));
    const length = snapToFrame((clip.duration * clip.speed) / changed.speed, draft.fps);
    changed.duration = Math.max(1 / draft.fps, length);
    shiftAfter(draft, clip.trackId, end, changed.duration - clip.duration, id);
  });
}

/** The clips on unlocked tracks that a time lies inside, at least a frame from their edges. */
function clipsAcross(t: number): Clip[] {
  const { project } = get();
  const locked = lockedTracks(project);
  const frame = shortest(project);
  return Object.values(project.clips).filter(
    (clip) => !locked.has(clip.trackId) && t - clip.start >= frame && clipEnd(clip) - t >= frame,
  );
}

/** Splits the clip `onlyClip`, or the selected clips under the time, or with none (or `all`) every clip there. */
export function splitAtPlayhead(all = false, at?: number, onlyClip?: string): void {
  const { project, playhead, selection } = get();
  const t = snapToFrame(at ?? playhead, project.fps);
  const candidates = clipsAcross(t);
  const only = candidates.filter((clip) => clip.id === onlyClip);
  const picked = all ? [] : candidates.filter((clip) => selection.includes(clip.id));
  const targets = only.length ? only : picked.length ? picked : candidates;
  if (!targets.length) return;

  let made: Clip[] = [];
  edit((draft) => {
    const clips = targets.map(({ id }) => draft.clips[id]!);
    made = rightPieces(draft, clips, t);
    for (const clip of clips) keepLeft(clip, t);
  });
  select(made.map((clip) => clip.id));
}

/** Removes the selected clips; `ripple` closes their gaps, as the magnet does on the main track. */
export function deleteSelection(ripple = false): void {
  const { selection, magnet } = get();
  const removed = existing(selection).sort((a, b) => b.start - a.start);
  if (removed.length) {
    edit((draft) => {
      const main = magnet ? mainTrackId(draft) : undefined;
      for (const { id } of removed) delete draft.clips[id];
      for (const clip of removed) {
        if (ripple || clip.trackId === main) shiftAfter(draft, clip.trackId, clipEnd(clip), -clip.duration);
      }
      cleanupTracks(draft);
    });
  }
  if (selection.length) select([]);
}

export function copySelection(): void {
  const { project, selection } = get();
  const clips = existing(selection);
  if (!clips.length) return;
  const assets = new Set(clips.flatMap(mediaOf));
  clipboard = { clips, assets: Object.values(project.assets).filter((asset) => assets.has(asset.id)) };
}

/** Every media item a clip shows. */
function mediaOf(clip: Clip): string[] {
  const ids = [
    clip.assetId,
    clip.glass?.logo?.asset,
    ...(clip.carousel?.items ?? []),
    ...(clip.split?.cells ?? []).map((cell) => cell.asset),
  ];
  return ids.filter((id) => typeof id === 'string');
}

export function cutSelection(): void {
  copySelection();
  deleteSelection();
}

/** Copies of clips that belong together, under new ids. */
function copiesOf(clips: Clip[]): Clip[] {
  const ids = new Map(clips.map((clip) => [clip.id, nanoid(10)]));
  return clips.map((clip) => ({ ...repointed(clip, (id) => ids.get(id)), id: ids.get(clip.id)! }));
}

/** Puts the clipboard's clips at the playhead, with the media items that this project lacks. */
export function paste(): void {
  const { playhead } = get();
  const clips = clipboard.clips.filter((clip) => !clip.nest || canNest(clip.nest.seqId));
  if (!clips.length) return;
  const origin = Math.min(...clips.map((clip) => clip.start));
  const copies = copiesOf(clips);

  edit((draft) => {
    for (const asset of clipboard.assets) draft.assets[asset.id] ??= asset;
    for (const copy of copies) {
      const start = snapToFrame(playhead + copy.start - origin, draft.fps);
      const duration = Math.max(copy.duration, 1 / draft.fps);
      const own = draft.tracks.find((track) => track.id === copy.trackId && !track.locked);
      const fits = own && isFree(draft, own.id, start, start + duration, 0);
      const kind = kindOfTrack(copy.kind);
      const track = fits ? own : ensureTrack(draft, kind, kind === 'audio' ? 'bottom' : 'top');
      draft.clips[copy.id] = { ...copy, start, duration, trackId: track.id };
    }
  });
  select(copies.map((copy) => copy.id));
}

/** Gives each selected clip a copy at the free place nearest to its end. */
export function duplicateSelection(): void {
  const copies = copiesOf(existing(get().selection));
  if (!copies.length) return;
  edit((draft) => {
    for (const copy of copies) {
      const start = findFreeStart(draft, copy.trackId, clipEnd(copy), copy.duration);
      draft.clips[copy.id] = { ...copy, start };
    }
  });
  select(copies.map((copy) => copy.id));
}

export function selectAll(): void {
  select(Object.keys(get().project.clips));
}

/** Selects everything before or after the playhead. */
export function selectSide(side: 'left' | 'right'): void {
  const { project, playhead } = get();
  const clips = Object.values(project.clips).filter((clip) =>
    side === 'left' ? clipEnd(clip) <= playhead + TOUCH : clip.start >= playhead - TOUCH,
  );
  select(clips.map((clip) => clip.id));
}

/** Takes the sound of the selected videos out to clips of their own, or puts it back. */
export function toggleDetachAudio(): void {
  const { assets } = get().project;
  const videos = selectedClips().filter((clip) => clip.kind === 'video' && assets[clip.assetId ?? '']?.hasAudio);
  if (!videos.length) return;
  edit((draft) => {
    for (const video of videos) {
      draft.clips[video.id]!.detached = !video.detached;
      if (video.detached) {
        for (const clip of Object.values(draft.clips)) if (clip.linkedTo === video.id) delete draft.clips[clip.id];
      } else {
        const free = draft.tracks.find(
          (track) => track.kind === 'audio' && !track.locked && isFree(draft, track.id, video.start, clipEnd(video)),
        );
        const sound = soundOfVideo(video, (free ?? ensureTrack(draft, 'audio', 'bottom')).id);
        draft.clips[sound.id] = sound;
      }
    }
    cleanupTracks(draft);
  });
}

function soundOfVideo(video: Clip, trackId: string): Clip {
  const { name, assetId, start, duration, offset, speed, volume, muted, fadeIn, fadeOut, clean } = video;
  const heard = { start, duration, offset, speed, volume, muted, fadeIn, fadeOut, ...(clean && { clean }) };
  return newClip({ kind: 'audio', name, trackId, ...(assetId && { assetId }), ...heard, linkedTo: video.id });
}

export function toggleDisabled(): void {
  const clips = selectedClips();
  const disabled = clips.some((clip) => !clip.disabled);
  editEach(clips, (clip) => {
    clip.disabled = disabled;
  });
}

function selectedPictures(): Clip[] {
  return selectedClips().filter((clip) => clip.kind !== 'audio');
}

export function mirrorSelection(): void {
  editEach(selectedPictures(), ({ transform }) => {
    transform.flipH = !transform.flipH;
  });
}

export function rotateSelection(): void {
  editEach(selectedPictures(), ({ transform }) => {
    const turned = transform.rotation + 90;
    transform.rotation = turned > 180 ? turned - 360 : turned;
  });
}

/** Removes what the clips under the playhead show before it ("left") or after it ("right"). */
export function trimToPlayhead(side: 'left' | 'right'): void {
  const { project, playhead, selection, magnet } = get();
  const t = snapToFrame(playhead, project.fps);
  const main = mainTrackId(project);
  const candidates = clipsAcross(t);
  const picked = candidates.filter((clip) => selection.includes(clip.id));
  const targets = picked.length ? picked : candidates.filter((clip) => clip.trackId === main);
  if (!targets.length) return;

  edit((draft) => {
    for (const clip of targets) {
      const closes = magnet && clip.trackId === main;
      const trimmed = draft.clips[clip.id]!;
      const removed = side === 'left' ? t - clip.start : clipEnd(clip) - t;
      trimmed.duration = clip.duration - removed;
      if (side === 'left') {
        trimmed.offset += removed * clip.speed;
        trimmed.fadeIn = 0;
        if (!closes) trimmed.start = t;
      } else trimmed.fadeOut = 0;
      if (closes) shiftAfter(draft, clip.trackId, clipEnd(clip), -removed, clip.id);
    }
  });
  if (side === 'left' && magnet && targets.some((clip) => clip.trackId === main))
    seek(Math.min(...targets.map((clip) => clip.start)));
}

export function copyAttributes(): void {
  const clip = selectedClips()[0];
  if (!clip) return;
  const { transform, volume, text, color } = clip;
  attributes = { transform, volume, ...(text && { text }), ...(color && { color }) };
}

export function hasAttributes(): boolean {
  return attributes !== null;
}

export function pasteAttributes(): void {
  if (!attributes) return;
  const { transform, volume, text, color } = attributes;
  editEach(selectedClips(), (clip) => {
    if (clip.kind !== 'audio' && clip.kind !== 'adjust') clip.transform = transform;
    if (color && clip.kind !== 'audio' && clip.kind !== 'text') clip.color = color;
    clip.volume = volume;
    if (clip.text && text) clip.text = { ...text, content: clip.text.content };
  });
}

export function nudgeVolume(db: number): void {
  const heard = selectedClips().filter((clip) => clip.kind === 'audio' || clip.kind === 'video');
  editEach(heard, (clip) => {
    clip.volume = Math.min(MAX_VOLUME, Math.max(0, clip.volume * 10 ** (db / 20)));
  });
}

/** Gives clips with sound short fades at both ends; longer ones stay. Gives how many clips changed. */
export function smoothCuts(ids: string[], seconds: number): number {
  const { assets } = get().project;
  const heard = existing(ids).filter(
    ({ kind, assetId = '' }) => (kind === 'video' || kind === 'audio') && assets[assetId]?.hasAudio,
  );
  const short = heard.filter(({ duration, fadeIn, fadeOut }) => Math.min(fadeIn, fadeOut) < Math.min(seconds, duration / 4));
  editEach(short, (clip) => {
    const fade = Math.min(seconds, clip.duration / 4);
    clip.fadeIn = Math.max(clip.fadeIn, fade);
    clip.fadeOut = Math.max(clip.fadeOut, fade);
  });
  return short.length;
}
