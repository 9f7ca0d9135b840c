/** Lines of a talk that is put into a nest or taken out of it. They can stay outside: there the nest says them. */

import { groupBy } from '../../groupBy.ts';
import { clipsAt, listClips, withClips } from '../../motion/clipTime.ts';
import type { Clip, Project, Sequence, SequenceFields } from '../../project.ts';
import { isLine } from '../../text/lines.ts';
import { partId } from '../cutClip.ts';
import { mergeSpans } from '../cutting.ts';
import { nestClipOf, seqDuration } from '../sequences.ts';
import { clipEnd, type Span, spanOf } from '../tracks.ts';
import { type SaidLine, saidLine, saidTimesOf, withoutWords } from './lineTimes.ts';
import { tieLinesToTalk } from './oldLines.ts';
import { lineAtPassage } from './placedLines.ts';
import { withLinesPlaced } from './spokenLines.ts';
import { fileOf, followsTalk, isHeard, type Passage, partThatSays, talkName, talkOf } from './talk.ts';
import { changedFootage, footageOf, linesByFile, overlapsAny, type SequenceEdit } from './talkChanges.ts';

/** What nested clips say of a line, which keeps its id, and what the others say; nothing if no nested clip says any. */
function splitByNesting(line: SaidLine, passage: Passage, isNested: (clip: Clip) => boolean, fps: number): SaidLine[] {
  const partAt = (second: number) => partThatSays(passage, second);
  if (!line.said.words.some(({ at }) => isNested(partAt(at)))) return [];
  const taken = withoutWords(line, (second) => !isNested(partAt(second)))!;
  const left = withoutWords(line, (second) => isNested(partAt(second)));
  return [taken, ...(left ? [{ ...left, id: partId(line, 1) }] : [])].map((part) => {
    const [first, ...rest] = new Set(part.said.words.map(({ at }) => partAt(at)));
    const placed = lineAtPassage({ ...passage, parts: [first!, ...rest] }, part, fps);
    // The line may have been shortened for the next one.
    return { ...placed, duration: Math.min(placed.duration, clipEnd(line) - placed.start) };
  });
}

/** A sequence where no line is said both by clips that are about to be nested and by others. */
export function withLinesSplit<T extends SequenceFields>(sequence: T, nested: ReadonlySet<string>): T {
  const { clips, fps } = sequence;
  const isNested = ({ id }: Clip) => nested.has(id);
  const talks = new Set([...nested].flatMap((id) => talkOf(clips, id) ?? []));
  const parted = [...talks]
    .flatMap(({ passages }) => passages)
    .filter(({ parts }) => parts.some(isNested) && !parts.every(isNested));
  const passageWith = new Map(parted.flatMap((passage) => passage.parts.map(({ id }) => [id, passage])));
  const changed = listClips(clips).flatMap((clip) => {
    const passage = followsTalk(clip) && passageWith.get(clip.heardIn);
    const line = passage && saidLine(clip, clips);
    return line ? splitByNesting(line, passage, isNested, fps) : [];
  });
  return changed.length ? { ...sequence, clips: withClips(clips, changed) } : sequence;
}

/** Lines with each word once: where a nested sequence is shown several times, each place has lines of its own. */
function withoutDoubles(lines: readonly SaidLine[]): SaidLine[] {
  const said = new Set<number>();
  const inMs = (second: number) => Math.round(1000 * second);
  return lines
    .toSorted((a, b) => b.said.words.length - a.said.words.length)
    .flatMap((line) => {
      const left = withoutWords(line, (second) => said.has(inMs(second)));
      for (const { at } of line.said.words) said.add(inMs(at));
      return left ?? [];
    });
}

/** All that a nested sequence says, as one passage. */
function wholePassage({ id, clips }: Sequence): Passage {
  const length = seqDuration(clips);
  return { parts: [nestClipOf('', id, '', '', 0, length)], from: 0, to: length };
}

/** The lines that a sequence has for a nested one, the unsaid ones too. */
function linesFor({ clips, unsaid = [] }: SequenceFields, id: string): SaidLine[] {
  const hidden = unsaid.filter(({ heardIn, said }) => (clips[heardIn ?? '']?.nest?.seqId ?? said?.file) === id);
  return [...(linesByFile(clips).get(id) ?? []), ...hidden].flatMap((line) => saidLine(line, clips) ?? []);
}

/** Lines for a nested sequence as they would lie in there, tied to the clips that say them. */
function linesWithin(nested: Sequence, lines: readonly SaidLine[], assets: Project['assets'], fps: number): Clip[] {
  const passage = wholePassage(nested);
  const within = lines.map((line): Clip => {
    const placed = lineAtPassage(passage, line, fps);
    const under = clipsAt(nested.clips, placed.start + placed.duration / 2).filter(isHeard);
    const talk = under.find(({ assetId, nest }) => (nest ? under.length === 1 : assetId === line.heard?.file));
    return { ...placed, said: undefined, heardIn: talk?.id ?? null };
  });
  const untied = within.filter(({ heardIn }) => !heardIn);
  if (!untied.length) return within;
  const tied = tieLinesToTalk({ ...nested, clips: withClips(nested.clips, within) }, assets, untied);
  return within.map(({ id }) => tied[id]!);
}

/** The lines that a sequence has for a nested one, as they would lie in there. */
export function linesOfNested(sequence: SequenceFields, nested: Sequence, assets: Project['assets']): Clip[] {
  return linesWithin(nested, withoutDoubles(linesFor(sequence, nested.id)), assets, sequence.fps);
}

/** A sequence before and after an edit of it, and what that has changed. */
export type EditedSequence = { before: Sequence; after: Sequence; changes: SequenceEdit };

/** When something was heard, before an edit, that is heard at another time now, or no longer or also elsewhere. */
function changedTimes(changes: SequenceEdit): Span[] {
  const footage = changedFootage(changes);
  const isChanged = (clip: Clip) => isHeard(clip) && overlapsAny(footage.get(fileOf(clip)) ?? [], footageOf(clip));
  return mergeSpans(listClips(changes.before.clips).filter(isChanged).map(spanOf));
}

/** What an edit of a nested sequence makes of the lines that an outer one has for it. */
type NestedLines<T> = {
  /** The outer sequence. Its lines know when they are said there now, and wait to be placed. */
  outer: T;
  /** What is no longer said. Kept in the nested sequence, it comes back there. */
  unsaid: readonly Clip[];
};

/** Finds out when a nested sequence says the lines of an outer one after an edit: as if they lay within. */
export function linesSaidIn<T extends SequenceFields>(
  outer: T,
  { before, after, changes }: EditedSequence,
  assets: Project['assets'],
): NestedLines<T> {
  const { clips, fps } = outer;
  const talks = groupBy(linesFor(outer, after.id), ({ heardIn }) => talkName(clips, heardIn));
  const passages = [wholePassage(after)];
  const times = changedTimes(changes);
  const gone = new Set<string>();
  const said: Clip[] = [];
  const unsaid: Clip[] = [];
  for (const [name, all] of talks) {
    // Where the nest is played in several places, each may have a part of a line.
    const isOnce = after.fps === before.fps && talkOf(clips, name)?.passages.length === 1;
    const lines = isOnce ? all.filter((line) => overlapsAny(times, line.said)) : all;
    const within = linesWithin(before, withoutDoubles(lines), assets, fps);
    const placed = withLinesPlaced(
      { ...after, clips: withClips(after.clips, within), unsaid: undefined },
      { ...before, clips: withClips(before.clips, within), unsaid: undefined },
    );
    if (within.every((line) => placed.clips[line.id] === line)) continue;
    const byId = new Map(lines.map((line) => [line.id, line]));
    for (const id of byId.keys()) gone.add(id);
    for (const line of listClips(placed.clips)) {
      if (line.id in after.clips || !isLine(line)) continue;
      const { heardIn, trackId } = byId.get(line.id) ?? lines[0]!;
      said.push({ ...line, heardIn, trackId, said: saidTimesOf(line, { passages }) });
    }
    // Copies of a nest have the same lines.
    if (!unsaid.length) unsaid.push(...(placed.unsaid ?? []));
  }
  if (!gone.size) return { outer, unsaid };
  const left = (list: readonly Clip[]) => list.filter(({ id }) => !gone.has(id));
  const own = { clips: withClips({}, left(listClips(clips))), unsaid: [...left(outer.unsaid ?? []), ...said] };
  return { outer: { ...outer, ...own }, unsaid };
}
