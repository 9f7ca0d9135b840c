/** Finds out what an edit has changed in the talks and lines of a sequence. `placedLines.ts` then moves the lines. */

import { groupBy } from '../../groupBy.ts';
import { listClips } from '../../motion/clipTime.ts';
import { secondAt } from '../../motion/ramp.ts';
import type { Clip, SequenceFields } from '../../project.ts';
import { mergeSpans } from '../cutting.ts';
import { clipEnd, type Span, spanAfter, TOUCH } from '../tracks.ts';
import { fileOf, followsTalk, isHeard } from './talk.ts';

type Clips = SequenceFields['clips'];

/** Whether two times are the same but for rounding errors. */
export function isNear(a: number, b: number): boolean {
  return Math.abs(a - b) <= TOUCH;
}

/** Whether two records of a line have the same words at the same times. */
export function hasSameWordTimes(a: Clip, b: Clip): boolean {
  if (!a.caption || !b.caption) return a.text?.content === b.text?.content && a.wordTimes === b.wordTimes;
  const [words, others] = [a.caption.words, b.caption.words];
  if (words === others) return true;
  return (
    words.length === others.length &&
    words.every(({ start, end }, i) => start === others[i]!.start && end === others[i]!.end)
  );
}

/** Whether a clip is heard, or says something, at the same time and place as in another record of it. */
export function hasSameTiming(a: Clip, b: Clip | undefined): boolean {
  if (a === b) return true;
  if (!b || a.trackId !== b.trackId || a.heardIn !== b.heardIn || a.ramp !== b.ramp) return false;
  if (!a.disabled !== !b.disabled || !a.detached !== !b.detached || a.said?.of !== b.said?.of) return false;
  if (!isNear(a.start, b.start) || !isNear(a.duration, b.duration)) return false;
  return isNear(a.offset, b.offset) && isNear(a.speed, b.speed) && hasSameWordTimes(a, b);
}

/** The clips whose time, place or words are others than in `clips`, or that aren't there. */
function changedClips(all: Clips, clips: Clips): Clip[] {
  const others = listClips(clips);
  // Most lie at the same place of the list.
  return listClips(all).filter((clip, i) => clip !== others[i] && !hasSameTiming(clip, clips[clip.id]));
}

/** A sequence before and after an edit, and the clips that have changed in it, as they were and as they are. */
export type SequenceEdit = {
  before: SequenceFields;
  now: SequenceFields;
  old: readonly Clip[];
  edited: readonly Clip[];
  /** The id of a nested sequence that was edited itself. */
  nested: string | undefined;
};

/** Finds the clips that an edit has changed; null when all is heard and said at the same time as before. */
export function compareSequences(before: SequenceFields, now: SequenceFields, nested?: string): SequenceEdit | null {
  const old = changedClips(before.clips, now.clips);
  const edited = changedClips(now.clips, before.clips);
  const isChanged = old.length || edited.length || now.fps !== before.fps || nested;
  return isChanged ? { before, now, old, edited, nested } : null;
}

const known = new WeakMap<Clips, ReadonlyMap<string, readonly Clip[]>>();

/** The lines of a sequence by their recordings. They are kept with its clips: each step of a drag asks for the same ones. */
export function linesByFile(clips: Clips): ReadonlyMap<string, readonly Clip[]> {
  const before = known.get(clips);
  if (before) return before;
  const tied = listClips(clips)
    .filter(followsTalk)
    .filter(({ heardIn }) => clips[heardIn]);
  const lines = groupBy(tied, ({ heardIn }) => fileOf(clips[heardIn]!));
  known.set(clips, lines);
  return lines;
}

/** The seconds of footage that a clip plays. */
export function footageOf(clip: Clip): Span {
  return { start: clip.offset, end: secondAt(clip, clipEnd(clip)) };
}

/** Whether a span overlaps one of these, which are in order and apart. */
export function overlapsAny(spans: readonly Span[], { start, end }: Span): boolean {
  const next = spans[spanAfter(spans, start)];
  return !!next && next.start < end;
}

/** The footage that is heard at another time than before an edit, or no longer or only now, by recording. */
export function changedFootage(edit: SequenceEdit): ReadonlyMap<string, readonly Span[]> {
  const { before, now, nested } = edit;
  const footage = new Map<string, Span[]>();
  // Those of its lines that are said at another time now wait among the unsaid ones.
  if (nested) footage.set(nested, []);
  if (now.fps !== before.fps)
    for (const file of linesByFile(before.clips).keys())
      footage.set(file, [{ start: Number.NEGATIVE_INFINITY, end: Number.POSITIVE_INFINITY }]);
  for (const clip of [...edit.old, ...edit.edited]) {
    if (clip.kind !== 'video' && clip.kind !== 'audio') continue;
    const spans = footage.get(fileOf(clip)) ?? [];
    footage.set(fileOf(clip), spans);
    spans.push(footageOf(clip));
  }
  for (const [file, spans] of footage) footage.set(file, mergeSpans(spans));
  return footage;
}

/** The seconds by which an edit has moved all that is heard of a recording; undefined when it has changed more than that. */
export function recordingShift({ before, now, edited, nested }: SequenceEdit, file: string): number | undefined {
  if (file === nested) return undefined;
  const partsIn = (clips: Clips) => listClips(clips).filter((clip) => isHeard(clip) && fileOf(clip) === file);
  const parts = edited.filter((clip) => isHeard(clip) && fileOf(clip) === file);
  const [first] = parts;
  const by = first && before.clips[first.id] ? first.start - before.clips[first.id]!.start : 0;
  const isMoved = (part: Clip) => {
    const was = before.clips[part.id];
    return !!was && hasSameTiming({ ...part, start: part.start - by, trackId: was.trackId }, was);
  };
  if (!by || now.fps !== before.fps || !parts.every(isMoved)) return undefined;
  return [before.clips, now.clips].every((clips) => partsIn(clips).length === parts.length) ? by : undefined;
}
