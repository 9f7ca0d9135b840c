/** Finds lines for footage that is heard anew, when only another talk of the same recording has some. */

import { secondAt } from '../../motion/ramp.ts';
import type { Clip, SequenceFields } from '../../project.ts';
import { mergeSpans } from '../cutting.ts';
import { clipEnd, type Span, spanAfter, TOUCH } from '../tracks.ts';
import { type SaidLine, withoutWords } from './lineTimes.ts';
import { isHeard, type Talk, talkName } from './talk.ts';

/** The footage that a clip says now and didn't before: its edge was drawn out, or its sound is back. */
export function gainedFootage(part: Clip, was: Clip | undefined): Span[] {
  if (!was || !isHeard(part)) return [];
  const now = { start: part.offset, end: secondAt(part, clipEnd(part)) };
  if (!isHeard(was)) return [now];
  const spans = [
    { start: now.start, end: was.offset },
    { start: secondAt(was, clipEnd(was)), end: now.end },
  ];
  return spans.filter(({ start, end }) => end - start > TOUCH);
}

function includes(spans: readonly Span[], second: number): boolean {
  const next = spans[spanAfter(spans, second)];
  return !!next && next.start <= second;
}

/** Lines of other talks that this one lacks in `spans` of its footage. Lines that overlap all come from one talk. */
export function missingLines(
  lines: readonly SaidLine[],
  talk: Talk,
  spans: readonly Span[],
  clips: SequenceFields['clips'],
): SaidLine[] {
  const nameOf = ({ heardIn }: SaidLine) => heardIn && talkName(clips, heardIn);
  const own = mergeSpans(lines.filter((line) => nameOf(line) === talk.name).map(({ said }) => ({ ...said })));
  let others: SaidLine[] = [];
  return lines
    .filter(({ said }) => said.words.some(({ at }) => includes(spans, at)))
    .sort((a, b) => a.said.start - b.said.start)
    .flatMap((line) => {
      const missing = withoutWords(line, (at) => includes(own, at));
      others = others.filter(({ said }) => said.end > line.said.start + TOUCH);
      if (!missing || others.some((other) => nameOf(other) !== nameOf(line))) return [];
      others.push(line);
      return missing;
    });
}
