/** Cutting stretches of time out of a sequence. */

import { nanoid } from 'nanoid';
import { isTied, repointed } from './clipRefs.ts';
import { listClips } from './motion/clipTime.ts';
import type { Clip, SequenceFields } from './project.ts';
import { clipEnd, lockedTracks, piece, type Span, shortest, TOUCH } from './tracks.ts';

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

/** The index of the first range that ends after a time. */
function rangeAfter(ranges: Span[], t: number): number {
  let low = 0;
  let high = ranges.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (ranges[middle]!.end > t) high = middle;
    else low = middle + 1;
  }
  return low;
}

/** A stretch of a clip that stays: its timeline times before the cut, and whether each edge is a new one. */
type Part = Span & { id: string; cutBefore: boolean; cutAfter: boolean };

/** What the ranges leave of a clip, without new pieces shorter than a frame. The first part is the clip itself. */
function partsOf(clip: Clip, ranges: Span[], frame: number): Part[] {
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
  for (let i = rangeAfter(ranges, from + TOUCH); i < ranges.length; i++) {
    const range = ranges[i]!;
    if (range.start >= end - TOUCH) break;
    keep(from, range.start);
    from = range.end;
  }
  keep(from, end);
  return parts;
}

function recordOf(clip: Clip, part: Part, start: number, soft: number): Clip {
  if (!part.cutBefore && !part.cutAfter) return start === clip.start ? clip : { ...clip, start };
  const cut = { ...clip, ...piece(clip, part.start, part.end), start };
  const fade = Math.min(soft, cut.duration / 4);
  if (part.cutBefore) cut.fadeIn = fade;
  if (part.cutAfter) cut.fadeOut = fade;
  return cut;
}

/**
 * The clips when sorted, separate ranges are taken out of every unlocked track and the gaps closed. The new ends get a
 * fade of `soft` seconds, at most a quarter of their piece.
 */
export function cutRanges(sequence: SequenceFields, ranges: Span[], soft: number): SequenceFields['clips'] {
  const removed = [0];
  for (const { start, end } of ranges) removed.push(removed.at(-1)! + end - start);
  const moved = (t: number) => Math.max(0, t - removed[rangeAfter(ranges, t + TOUCH)]!);

  const locked = lockedTracks(sequence);
  const open = listClips(sequence.clips).filter((clip) => !locked.has(clip.trackId));
  const parts = new Map(open.map((clip) => [clip.id, partsOf(clip, ranges, shortest(sequence))]));
  /** Gives the new clip that a clip has become at a time; nothing where it is still itself. */
  const pieceAt = (t: number) => (id: string) => {
    const under = parts.get(id)?.findLast((part) => part.start <= t + TOUCH);
    return under && under.id !== id ? under.id : undefined;
  };

  const left: SequenceFields['clips'] = {};
  for (const clip of listClips(sequence.clips)) {
    const own = parts.get(clip.id);
    if (!own) left[clip.id] = clip;
    for (const part of own ?? []) {
      const to = pieceAt(part.start);
      const record = recordOf(clip, part, moved(part.start), soft);
      if (part.id !== clip.id) {
        const { transitionIn, ...kept } = repointed(record, to);
        left[part.id] = { ...kept, id: part.id };
      } else left[clip.id] = isTied(clip, to) ? repointed(record, (id) => to(id) ?? id) : record;
    }
  }
  return left;
}
