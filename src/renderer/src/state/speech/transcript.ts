/** Cutting the film by its text: the words that are picked in the "Talk" tab. */

import { create } from 'zustand';
import { snapToFrame } from '#shared/numbers.ts';
import type { Clip } from '#shared/project.ts';
import { cutRange, type TranscriptItem } from '#shared/speech/transcript.ts';
import { clipOverlaps, lockedTracks, minClipDuration, type Span } from '#shared/timeline/tracks.ts';
import { get, set, useStore } from '../core.ts';
import { seek } from '../playhead.ts';
import { cutTimeRanges } from '../timeline/ranges.ts';
import { select } from '../view.ts';
import { captionSources } from './captionSources.ts';
import { readCleanOptions } from './cleanCut.ts';

/** Places in the list of items: where the pick began, and where it ends now. */
type TextPick = { a: number; b: number };

type Transcript = {
  /** What the panel shows; empty while there is none. */
  items: readonly TranscriptItem[];
  /** A file of the film is still being listened to: what looks like a pause can be talk. */
  isPartial: boolean;
  sel: TextPick | null;
};

const NOTHING: Transcript = { items: [], isPartial: false, sel: null };

export const useTranscript = create<Transcript>()(() => NOTHING);

/** The panel calls this with what it shows. */
export function showText(items: readonly TranscriptItem[], isPartial = false): void {
  useTranscript.setState({ items, isPartial, sel: null });
}

export function openTranscript(): void {
  set({ binTab: 'talk' });
}

/** Goes to the first frame on which a word is heard; the frame before still shows what comes before it. */
export function goToText(t: number): void {
  const { fps } = get().project;
  seek(Math.ceil(t * fps - 1e-6) / fps);
}

let isWatching = false;

/** Text and clips are never picked together. */
function watchClips(): void {
  if (isWatching) return;
  isWatching = true;
  useStore.subscribe(({ selection }, before) => {
    if (selection !== before.selection && selection.length) clearTextPick();
  });
}

export function pickText(a: number, b: number): void {
  watchClips();
  if (get().selection.length) select([]);
  useTranscript.setState({ sel: { a, b } });
}

/** Clears the pick; returns whether there was one. */
export function clearTextPick(): boolean {
  if (!useTranscript.getState().sel) return false;
  useTranscript.setState({ sel: null });
  return true;
}

/** The time of the picked words, on whole frames. */
function wantedRange(): Span | null {
  const { items, isPartial, sel } = useTranscript.getState();
  const range = sel && !isPartial && cutRange(items, sel.a, sel.b);
  if (!range) return null;
  const { project } = get();
  const start = snapToFrame(range.start, project.fps);
  const end = snapToFrame(range.end, project.fps);
  return end - start < minClipDuration(project) ? null : { start, end };
}

/** The clips that say what the text shows at that time. */
function clipsSaying({ start, end }: Span): Clip[] {
  const files = new Set(useTranscript.getState().items.map(({ file }) => file));
  return captionSources(get().project)
    .filter(({ asset }) => files.has(asset.id))
    .flatMap(({ clips }) => clips)
    .filter((clip) => clipOverlaps(clip, start, end));
}

/** Whether talk of that time lies on a locked track: everything else would close up around it. */
function isLocked(range: Span): boolean {
  const { project } = get();
  const locked = lockedTracks(project);
  if (!locked.size) return false;
  return clipsSaying(range).some(
    ({ trackId, linkedTo = '' }) => locked.has(trackId) || locked.has(project.clips[linkedTo]?.trackId ?? ''),
  );
}

/** The time that is cut out with the picked words; null when they can't be cut. */
export function pickedRange(): Span | null {
  const range = wantedRange();
  return range && !isLocked(range) ? range : null;
}

/** The clips that say what is cut out with the picked words. */
export function pickedClips(): Clip[] {
  const range = pickedRange();
  return range ? clipsSaying(range) : [];
}

/** Whether the pick can't be cut because its talk is on a locked track. */
export function isPickLocked(): boolean {
  const range = wantedRange();
  return range !== null && isLocked(range);
}

/** Takes the picked words out of every unlocked track; false when nothing can be cut. */
export function cutPickedText(): boolean {
  const range = pickedRange();
  if (!range) return false;
  const words = useTranscript.getState().items.filter(({ kind }) => kind === 'word');
  const talkFiles = new Set(words.map(({ file = '' }) => file));
  cutTimeRanges([range], readCleanOptions().soft, [...talkFiles]);
  clearTextPick();
  return true;
}
