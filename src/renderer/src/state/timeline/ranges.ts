/** The In and Out marks, the markers, and cutting stretches of time out of every track at once. */

import { snapToFrame } from '#shared/numbers.ts';
import { projectDuration } from '#shared/project.ts';
import { mergeSpans, rippleDeleteRanges } from '#shared/timeline/cutting.ts';
import { clipEnd, type Span, spanOf, TOUCH } from '#shared/timeline/tracks.ts';
import { get, set } from '../core.ts';
import { edit } from '../history.ts';
import { seek } from '../playhead.ts';
import { captionSources, likelyTalks } from '../speech/captionSources.ts';
import { deselectRemoved } from './clips.ts';
import { clipsAtPlayhead } from './selection.ts';

type Side = 'in' | 'out';

export function markRange(side: Side, time = get().playhead, history = true): void {
  const t = snapToFrame(time, get().project.fps);
  edit((draft) => {
    if (side === 'in') {
      draft.rangeIn = t;
      if (draft.rangeOut != null && t >= draft.rangeOut) draft.rangeOut = null;
    } else {
      draft.rangeOut = t;
      if (draft.rangeIn != null && t <= draft.rangeIn) draft.rangeIn = null;
    }
  }, history);
}

/** Puts the marks around the selected clips, or around the clip under the playhead. */
export function markClip(): void {
  const { project, selection } = get();
  let clips = selection.flatMap((id) => project.clips[id] ?? []);
  if (!clips.length) clips = clipsAtPlayhead().slice(0, 1);
  if (!clips.length) return;
  edit((draft) => {
    draft.rangeIn = snapToFrame(Math.min(...clips.map((clip) => clip.start)), project.fps);
    draft.rangeOut = snapToFrame(Math.max(...clips.map(clipEnd)), project.fps);
  });
}

export function clearRange(side?: Side): void {
  edit((draft) => {
    if (side !== 'out' && draft.rangeIn != null) draft.rangeIn = null;
    if (side !== 'in' && draft.rangeOut != null) draft.rangeOut = null;
  });
}

/** The marked range as it will be exported; null when there is none or it is shorter than a frame. */
export function markedRange(project = get().project): Span | null {
  const { rangeIn, rangeOut, fps } = project;
  if (rangeIn == null && rangeOut == null) return null;
  const end = projectDuration(project);
  const within = (t: number) => Math.min(end, Math.max(0, t));
  const range = { start: within(rangeIn ?? 0), end: within(rangeOut ?? end) };
  return range.end - range.start < 1 / fps - TOUCH ? null : range;
}

export function gotoRange(side: Side): void {
  const range = markedRange();
  if (!range) return;
  set({ playing: false });
  seek(side === 'in' ? range.start : range.end);
}

export function toggleMarker(time = get().playhead): void {
  const { project } = get();
  const t = snapToFrame(time, project.fps);
  const markers = project.markers ?? [];
  const near = markers.findIndex((marker) => Math.abs(marker - t) < 0.5 / project.fps);
  edit((draft) => {
    draft.markers = near < 0 ? [...markers, t].sort((a, b) => a - b) : markers.toSpliced(near, 1);
  });
}

export function gotoMarker(dir: number): void {
  const { project, playhead } = get();
  const half = 0.5 / project.fps;
  const markers = project.markers ?? [];
  const target =
    dir > 0
      ? markers.find((marker) => marker > playhead + half)
      : markers.findLast((marker) => marker < playhead - half);
  if (target !== undefined) seek(target);
}

/**
 * Takes stretches of time out of every unlocked track and closes the gaps; `soft` fades the new ends, in seconds.
 * `talkFiles` are the media items with the talk for which it is done; where nobody knows them, the likely ones.
 */
export function cutTimeRanges(ranges: Span[], soft = 0, talkFiles = likelyTalks(captionSources(get().project))): void {
  const { project } = get();
  const snapped = (t: number) => snapToFrame(t, project.fps);
  const merged = mergeSpans(ranges.map(({ start, end }) => ({ start: snapped(start), end: snapped(end) })));
  if (!merged.length) return;
  edit((draft) => rippleDeleteRanges(draft, merged, soft, talkFiles));
  deselectRemoved();
}

/** Takes the time of the selected clips out of every unlocked track. */
export function rippleDeleteAll(): void {
  const { project, selection } = get();
  const clips = selection.flatMap((id) => project.clips[id] ?? []);
  cutTimeRanges(clips.map(spanOf));
}
