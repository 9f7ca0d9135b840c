/** Cutting: taking stretches of time out of clips, and making room or closing gaps with it. */

import { nanoid } from 'nanoid';
import { repointed, retied } from './clipRefs.ts';
import { listClips } from './motion/clipTime.ts';
import { footageTime, meanSpeed, subRamp } from './motion/ramp.ts';
import type { Clip, SequenceFields } from './project.ts';
import { clipEnd, clipsNow, lockedTracks, type Span, shortest, TOUCH } from './tracks.ts';

/** Spans in order, those that touch made one, without empty ones. */
export function mergeSpans(spans: Span[]): Span[] {
  const merged: Span[] = [];
  for (const span of spans.filter(({ start, end }) => end > start).sort((a, b) => a.start - b.start)) {
    const last = merged.at(-1);
    if (last && span.start <= last.end + TOUCH) last.end = Math.max(last.end, span.end);
    else merged.push({ ...span });
  }
  return merged;
}

/** The index of the first span that ends after a time. */
function spanAfter(spans: Span[], t: number): number {
  let low = 0;
  let high = spans.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (spans[middle]!.end > t) high = middle;
    else low = middle + 1;
  }
  return low;
}

/** A stretch of a clip that stays, and whether each edge is a new one. */
type Part = Span & { id: string; cutBefore: boolean; cutAfter: boolean };

/** What the spans leave of a clip, without new pieces shorter than a frame. The first part is the clip itself. */
function partsOf(clip: Clip, spans: Span[], frame: number): Part[] {
  const end = clipEnd(clip);
  const parts: Part[] = [];
  const keep = (from: number, to: number) => {
    const cutBefore = from > clip.start;
    const cutAfter = to < end;
    if ((cutBefore || cutAfter) && to - from < frame) return;
    const id = parts.length ? nanoid(10) : clip.id;
    parts.push({ id, start: from, end: to, cutBefore, cutAfter });
  };

  let from = clip.start;
  for (let i = spanAfter(spans, from + TOUCH); i < spans.length; i++) {
    const span = spans[i]!;
    if (span.start >= end - TOUCH) break;
    keep(from, span.start);
    from = span.end;
  }
  keep(from, end);
  return parts;
}

/** What a clip is when only that part of it is kept; its new ends fade for `soft` seconds, a quarter of it at most. */
function pieceOf(clip: Clip, { start, end, cutBefore, cutAfter }: Part, soft: number): Clip {
  if (!cutBefore && !cutAfter) return clip;
  const piece = { ...clip, start, duration: end - start, offset: footageTime(clip, start) };
  const fade = Math.min(soft, piece.duration / 4);
  if (cutBefore) piece.fadeIn = fade;
  if (cutAfter) piece.fadeOut = fade;
  if (clip.ramp?.length) {
    piece.ramp = subRamp(clip.ramp, (start - clip.start) / clip.duration, (end - clip.start) / clip.duration);
    piece.speed = meanSpeed(piece.ramp);
  }
  return piece;
}

/**
 * What becomes of each clip without the spans that `spansOf` gives for it, which are in order and apart; an empty span
 * only cuts. The first piece is the clip itself. What is tied to a clip that falls into several is then tied to the one
 * under its own start.
 */
function cutEach(clips: Clip[], spansOf: (clip: Clip) => Span[], frame: number, soft = 0): Clip[][] {
  const parts = new Map<string, Part[]>();
  for (const clip of clips) {
    const spans = spansOf(clip);
    if (spans.length) parts.set(clip.id, partsOf(clip, spans, frame));
  }
  /** Gives the new clip that a clip has become at a time; nothing where it is still itself. */
  const pieceAt = (t: number) => (id: string) => {
    const under = parts.get(id)?.findLast((part) => part.start <= t + TOUCH);
    return under && under.id !== id ? under.id : undefined;
  };
  return clips.map((clip) => {
    const own = parts.get(clip.id);
    if (!own) return [retied(clip, pieceAt(clip.start))];
    return own.map((part) => {
      const piece = pieceOf(clip, part, soft);
      if (part.id === clip.id) return retied(piece, pieceAt(part.start));
      const { transitionIn, ...kept } = repointed(piece, pieceAt(part.start));
      return { ...kept, id: part.id };
    });
  });
}

/**
 * The clips when sorted, separate ranges are taken out of every unlocked track and the gaps closed. The new ends get a
 * fade of `soft` seconds, at most a quarter of their piece.
 */
export function cutRanges(sequence: SequenceFields, ranges: Span[], soft: number): SequenceFields['clips'] {
  const removed = [0];
  for (const { start, end } of ranges) removed.push(removed.at(-1)! + end - start);
  const moved = (t: number) => Math.max(0, t - removed[spanAfter(ranges, t + TOUCH)]!);

  const locked = lockedTracks(sequence);
  const rangesOf = ({ trackId }: Clip) => (locked.has(trackId) ? [] : ranges);
  const left: SequenceFields['clips'] = {};
  for (const clip of cutEach(listClips(sequence.clips), rangesOf, shortest(sequence), soft).flat()) {
    const start = locked.has(clip.trackId) ? clip.start : moved(clip.start);
    left[clip.id] = start === clip.start ? clip : { ...clip, start };
  }
  return left;
}

type Timed = Pick<SequenceFields, 'clips' | 'fps'>;

/** Takes the spans that `spansOf` gives for a clip out of it; an empty one only cuts. Gives the new clips. */
export function cutOut(draft: Timed, spansOf: (clip: Clip) => Span[]): Clip[] {
  const clips = clipsNow(draft);
  const made: Clip[] = [];
  for (const [i, [first, ...others]] of cutEach(clips, spansOf, shortest(draft)).entries()) {
    const clip = clips[i]!;
    if (first === clip && !others.length) continue;
    if (!first) delete draft.clips[clip.id];
    else {
      // A clip that begins later than it did has lost the cut that its transition was for.
      if (first.start > clip.start) delete first.transitionIn;
      draft.clips[clip.id] = first;
    }
    for (const piece of others) draft.clips[piece.id] = piece;
    made.push(...others);
  }
  return made;
}

/** Clears a stretch of one track. */
export function overwriteInDraft(draft: Timed, trackId: string, start: number, end: number): void {
  cutOut(draft, (clip) => (clip.trackId === trackId ? [{ start, end }] : []));
}

/** Moves everything from `time` on later by `gap` on every unlocked track, cutting what lies across it. */
export function openGapInDraft(draft: SequenceFields, time: number, gap: number): void {
  if (!(gap > 0)) return;
  const locked = lockedTracks(draft);
  const across = [{ start: time, end: time }];
  cutOut(draft, ({ trackId }) => (locked.has(trackId) ? [] : across));
  for (const { id, trackId, start } of clipsNow(draft)) {
    if (start >= time - TOUCH && !locked.has(trackId)) draft.clips[id]!.start = start + gap;
  }
  for (const [at, marker] of (draft.markers ?? []).entries()) {
    if (marker >= time - TOUCH) draft.markers![at] = marker + gap;
  }
}
