/** Lines of a talk that is put into a nest or taken out of it. They can stay outside: there the nest says them. */

import { listClips, withClips } from '../../motion/clipTime.ts';
import type { Clip, Project, Sequence, SequenceFields } from '../../project.ts';
import { partId } from '../cutClip.ts';
import { nestClipOf, seqDuration } from '../sequences.ts';
import { clipEnd } from '../tracks.ts';
import { type SaidLine, saidLine, withoutWords } from './lineTimes.ts';
import { tieLinesToTalk } from './oldLines.ts';
import { lineAtStretch } from './placedLines.ts';
import { followsTalk, partThatSays, type Stretch, talkOf } from './talk.ts';
import { linesByFile } from './talkChanges.ts';

/** What nested clips say of a line, which keeps its id, and what the others say; nothing if no nested clip says any. */
function splitByNesting(line: SaidLine, stretch: Stretch, isNested: (clip: Clip) => boolean, fps: number): SaidLine[] {
  const partAt = (second: number) => partThatSays(stretch, second);
  if (!line.said.words.some(({ at }) => isNested(partAt(at)))) return [];
  const taken = withoutWords(line, (second) => !isNested(partAt(second)))!;
  const left = withoutWords(line, (second) => isNested(partAt(second)));
  return [taken, ...(left ? [{ ...left, id: partId(line, 1) }] : [])].map((part) => {
    const [first, ...rest] = new Set(part.said.words.map(({ at }) => partAt(at)));
    const placed = lineAtStretch({ ...stretch, parts: [first!, ...rest] }, part, fps);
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
    .flatMap(({ stretches }) => stretches)
    .filter(({ parts }) => parts.some(isNested) && !parts.every(isNested));
  const stretchWith = new Map(parted.flatMap((stretch) => stretch.parts.map(({ id }) => [id, stretch])));
  const changed = listClips(clips).flatMap((clip) => {
    const stretch = followsTalk(clip) && stretchWith.get(clip.heardIn!);
    const line = stretch && saidLine(clip, clips);
    return line ? splitByNesting(line, stretch, isNested, fps) : [];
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

/** The lines that a sequence has for a nested one, as they would lie in there, tied to the clips that say them. */
export function linesOfNested(
  { clips, unsaid = [], fps }: SequenceFields,
  nested: Sequence,
  assets: Project['assets'],
): Clip[] {
  const length = seqDuration(nested.clips);
  const stretch: Stretch = { parts: [nestClipOf('', nested.id, '', '', 0, length)], from: 0, to: length };
  const hidden = unsaid.filter(({ heardIn, said }) => (clips[heardIn ?? '']?.nest?.seqId ?? said?.file) === nested.id);
  const all = [...(linesByFile(clips).get(nested.id) ?? []), ...hidden].flatMap((clip) => saidLine(clip, clips) ?? []);
  const lines = withoutDoubles(all).map((line) => ({ ...lineAtStretch(stretch, line, fps), said: undefined }));
  const tied = tieLinesToTalk({ ...nested, clips: withClips(nested.clips, lines) }, assets, lines);
  return lines.map(({ id }) => tied[id]!);
}
