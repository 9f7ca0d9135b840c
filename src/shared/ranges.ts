/** Cutting stretches of time out of a sequence. */

import { nanoid } from 'nanoid';
import { repointed } from './clipRefs.ts';
import type { Clip, SequenceFields } from './project.ts';
import { clipEnd, lockedTracks, piece, plainClip, type Span, shortest, TOUCH } from './tracks.ts';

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

/** A stretch of a clip that stays: its timeline times before the cut, and whether each edge is a new one. */
type Kept = Span & { cutBefore: boolean; cutAfter: boolean };

/** What the ranges leave of a clip. Ranges are sorted and apart. */
function keptParts(clip: Clip, ranges: Span[]): Kept[] {
  const end = clipEnd(clip);
  const kept: Kept[] = [];
  let rest: Kept | null = { start: clip.start, end, cutBefore: false, cutAfter: false };
  for (const range of ranges) {
    if (!rest || range.start >= end - TOUCH) break;
    if (range.end <= rest.start + TOUCH) continue;
    if (range.start > rest.start + TOUCH) kept.push({ ...rest, end: range.start, cutAfter: true });
    rest = range.end < end - TOUCH ? { start: range.end, end, cutBefore: true, cutAfter: false } : null;
  }
  return rest ? [...kept, rest] : kept;
}

/**
 * Takes sorted, separate ranges out of every unlocked track and closes the gaps. The new ends get a fade of `soft`
 * seconds, at most a quarter of their piece.
 */
export function cutRanges(draft: SequenceFields, ranges: Span[], soft: number): void {
  const removedBefore = (t: number) => {
    let removed = 0;
    for (const range of ranges) {
      if (range.start >= t - TOUCH) break;
      removed += Math.min(range.end, t) - range.start;
    }
    return removed;
  };

  const locked = lockedTracks(draft);
  const clips: Record<string, Clip> = {};
  let changed = false;
  for (const draftClip of Object.values(draft.clips)) {
    const clip = plainClip(draftClip);
    if (locked.has(clip.trackId)) {
      clips[clip.id] = clip;
      continue;
    }
    const parts = keptParts(clip, ranges).filter((part) => part.end - part.start >= shortest(draft));
    changed ||= parts.length !== 1;
    for (const [index, part] of parts.entries()) {
      const start = part.start - removedBefore(part.start);
      const whole = !part.cutBefore && !part.cutAfter;
      changed ||= !whole || start !== clip.start;
      const cut = whole ? { ...clip, start } : { ...clip, ...piece(clip, part.start, part.end), start };
      const fade = Math.min(soft, cut.duration / 4);
      if (part.cutBefore) cut.fadeIn = fade;
      if (part.cutAfter) cut.fadeOut = fade;
      if (index > 0) {
        delete cut.linkedTo;
        delete cut.transitionIn;
      }
      const id = index > 0 ? nanoid(10) : clip.id;
      clips[id] = index > 0 ? { ...repointed(cut, () => undefined), id } : cut;
    }
  }
  if (changed) draft.clips = clips;
}
