/** Where the lines of a recording go after an edit: each to where its talk says it now, or to sleep. */

import { snapToFrame } from '../../numbers.ts';
import type { Clip } from '../../project.ts';
import { clampToCaption, partOfLine, shownWords } from '../../text/lines.ts';
import { pieceId } from '../cutClip.ts';
import { clipEnd, type Span, snapIfOnFrame, spanAfter } from '../tracks.ts';
import { copyLine, linesByStretch, type SaidLine, saidLine } from './lineTimes.ts';
import { gainedFootage, missingLines } from './missingLines.ts';
import {
  fileOf,
  followsTalk,
  partsThatSay,
  partThatSays,
  type Stretch,
  type Talk,
  talkAfter,
  talkOf,
  timeInStretch,
} from './talk.ts';
import {
  hasSameTiming,
  hasSameWordTimes,
  isNear,
  linesByFile,
  recordingShift,
  type SequenceEdit,
} from './talkChanges.ts';

/** What becomes of lines. */
export type LineChanges = {
  /** Their records by their ids; null for one that isn't shown any more. */
  changes: Map<string, Clip | null>;
  /** All that sleep. */
  asleep: Map<string, Clip>;
};

/** All lines of a recording after an edit, also those that sleep. */
function linesOfFile({ before, now, edited }: SequenceEdit, file: string): SaidLine[] {
  const isOfFile = ({ heardIn, said }: Clip) => {
    const talk = now.clips[heardIn ?? ''] ?? before.clips[heardIn ?? ''];
    return (talk ? fileOf(talk) : said?.file) === file;
  };
  const shown = (linesByFile(before.clips).get(file) ?? []).flatMap((was) => {
    const line = now.clips[was.id];
    // One whose talk was put into a nest is now said by that, where it lies.
    const talk = now.clips[line?.heardIn ?? ''];
    const isTiedAnew = !!talk && fileOf(talk) !== file;
    const said = saidLine(was, before.clips);
    if (!line || !said || isTiedAnew) return [];
    if (line === was) return said;
    // The clip that it names may have gone.
    const tied = { ...line, heardIn: line.heardIn ?? was.heardIn ?? null };
    return hasSameWordTimes(line, was) ? { ...said, ...tied, said: said.said } : (saidLine(tied, now.clips) ?? []);
  });
  const come = edited.filter((line) => !(line.id in before.clips) && followsTalk(line) && isOfFile(line));
  const asleep = (now.unsaid ?? []).filter((line) => !(line.id in now.clips) && isOfFile(line));
  return [...shown, ...[...come, ...asleep].flatMap((line) => saidLine(line, now.clips) ?? [])];
}

/** Whether what a line says is heard otherwise than before an edit. */
function isHeardAnew(
  { id, said, heardIn }: SaidLine,
  { before, now }: SequenceEdit,
  footage: readonly Span[],
): boolean {
  // Parts of a line may come together again, and with a copy all comes that sleeps.
  if (said.of || !(heardIn! in now.clips) || !(id in before.clips)) return true;
  const next = footage[spanAfter(footage, said.start)];
  return !!next && next.start < said.end;
}

/** The line where a stretch of its talk says it. */
function lineAtStretch(stretch: Stretch, line: SaidLine, fps: number): SaidLine {
  const { said, offset, caption } = line;
  const heardIn = partThatSays(stretch, said.words[0]!.at).id;
  const heard = { start: timeInStretch(stretch, said.start), end: timeInStretch(stretch, said.end) };
  const isThere = isNear(heard.start, line.start) && isNear(heard.end, clipEnd(line));
  const start = isThere ? line.start : snapToFrame(heard.start, fps);
  const duration = isThere ? line.duration : Math.max(1 / fps, snapToFrame(heard.end, fps) - start);
  const placed = { ...line, heardIn, start, duration };
  if (!caption) return placed;
  // A caption that was cut by itself also has the words of its other half.
  const isWhole = caption.words.length === said.words.length;
  const shown = isWhole ? caption.words : shownWords(line);
  const time = (second: number) => offset + timeInStretch(stretch, second) - start;
  const isSame = shown.every((word, i) => {
    const { start, end } = said.words[i]!;
    return isNear(time(start), word.start) && isNear(time(end), word.end);
  });
  if (isSame) return placed;
  const words = shown.map((word, i) => {
    const { start, end } = said.words[i]!;
    return clampToCaption({ offset, duration }, { ...word, start: time(start), end: time(end) });
  });
  const own = isWhole ? placed : { ...partOfLine(placed, 0, words.length), said };
  return { ...own, caption: { ...caption, words } };
}

/** Puts a line to sleep. */
function hideLine(line: SaidLine, { now }: SequenceEdit, { changes, asleep }: LineChanges): SaidLine {
  if (line.id in now.clips) changes.set(line.id, null);
  asleep.set(line.id, line);
  return line;
}

/** The clip that went on saying a line, where its talk has fallen into two: a sound goes on without its video. */
function partGoingOn(line: SaidLine, talk: Talk, { before, now }: SequenceEdit): Clip | undefined {
  const then = talkOf(before.clips, line.heardIn);
  const part = then && partsThatSay(then, line.said.words[0]!.at)[0];
  const since = part && part.id in now.clips ? talkOf(now.clips, part.id) : undefined;
  return since && since !== talk ? part : undefined;
}

type Parts = [SaidLine, ...SaidLine[]];

/** Puts a line, of which these are all parts, where its talk says it. Gives what it is then. */
function placeParts(parts: Parts, talk: Talk, edit: SequenceEdit, outcome: LineChanges): SaidLine[] {
  const { clips, fps } = edit.now;
  const { changes, asleep } = outcome;
  for (const { id } of parts) {
    asleep.delete(id);
    if (id in clips) changes.set(id, null);
  }
  return linesByStretch(parts, talk).flatMap(({ line, stretch }) => {
    if (stretch) {
      const next = lineAtStretch(stretch, line, fps);
      changes.set(line.id, hasSameTiming(next, clips[line.id]) ? clips[line.id]! : next);
      return next;
    }
    const part = partGoingOn(line, talk, edit);
    const since = part && talkOf(clips, part.id);
    return since ? placeParts([{ ...line, heardIn: part.id }], since, edit, outcome) : hideLine(line, edit, outcome);
  });
}

/** What the name of a talk that has gone begins with, where a line keeps it in place of a clip. */
const GONE = '~';

/** The line as it sleeps where its talk isn't: what comes to say it has it back. */
export function lineWithoutTalk(line: SaidLine, talk: string, file: string): SaidLine {
  return { ...line, heardIn: `${GONE}${talk}`, said: { ...line.said, file } };
}

/** The line as one of the talk that there is now, or else of the one that has gone. */
function withTalkOfNow(talk: Talk | undefined, line: SaidLine, { before, now }: SequenceEdit): SaidLine {
  const { heardIn } = line;
  if (!heardIn || heardIn in now.clips) return line;
  if (talk) return { ...line, heardIn: talk.parts[0]!.id };
  const was = before.clips[heardIn];
  if (!was) return line;
  return lineWithoutTalk(line, talkOf(before.clips, heardIn)?.name ?? heardIn, fileOf(was));
}

/** Of lines whose talks have gone, keeps one of each: a talk may be cut and pasted again and again. */
function forgetDoubles(lines: readonly SaidLine[], asleep: LineChanges['asleep']): void {
  const known = new Set<string>();
  for (const { id, heardIn, said, text } of lines) {
    if (!heardIn?.startsWith(GONE)) continue;
    const key = `${said.start.toFixed(1)} ${text.content}`;
    if (known.has(key)) asleep.delete(id);
    known.add(key);
  }
}

/** Copies of lines for what a clip has come to say, where its talk has none. */
function placeGained(part: Clip, lines: readonly SaidLine[], edit: SequenceEdit, outcome: LineChanges): SaidLine[] {
  const { clips } = edit.now;
  const was = edit.before.clips[part.id];
  const spans = gainedFootage(part, was);
  const talk = talkOf(clips, part.id);
  if (!talk || !spans.length) return [];
  const isAsleep = ({ id }: SaidLine) => outcome.asleep.has(id);
  // Who has deleted the lines of a copy doesn't want those of the other when it is switched off and on.
  const others = was?.disabled ? lines.filter((line) => isAsleep(line) || talkOf(clips, line.heardIn) === talk) : lines;
  const shown = lines.find((line) => !isAsleep(line) && talkOf(clips, line.heardIn) === talk);
  return missingLines(others, talk, spans, clips).flatMap((line) => {
    const isLost = isAsleep(line) && !(line.heardIn! in clips);
    const own = isLost
      ? { ...line, trackId: shown?.trackId ?? line.trackId }
      : copyLine(line, pieceId(line, COPIES + edit.edited.indexOf(part)));
    return placeParts([{ ...own, heardIn: part.id }], talk, edit, outcome);
  });
}

/** The places from which on copies of a line have their ids; before those, its parts have theirs. */
const COPIES = 100;

/** Places the lines of a recording, of which `footage` is heard otherwise than before. */
export function placeLines(edit: SequenceEdit, file: string, footage: readonly Span[], outcome: LineChanges): void {
  const { before, now, edited } = edit;
  const by = recordingShift(edit, file);
  if (by !== undefined) {
    for (const { id, start } of linesByFile(before.clips).get(file) ?? []) {
      const line = now.clips[id];
      if (line) outcome.changes.set(id, { ...line, start: snapIfOnFrame(start + by, now.fps) });
    }
    return;
  }

  const lines: SaidLine[] = [];
  const fallen = new Map<string, { parts: Parts; talk: Talk }>();
  for (const line of linesOfFile(edit, file)) {
    if (!isHeardAnew(line, edit, footage)) {
      lines.push(line);
      continue;
    }
    const talk = talkAfter(before.clips, now.clips, line.heardIn!);
    const own = withTalkOfNow(talk, line, edit);
    const { of } = line.said;
    const others = fallen.get(`${talk?.name} ${of}`);
    if (!talk) lines.push(hideLine(own, edit, outcome));
    else if (!of) lines.push(...placeParts([own], talk, edit, outcome));
    else if (others) others.parts.push(own);
    else fallen.set(`${talk.name} ${of}`, { parts: [own], talk });
  }
  for (const { parts, talk } of fallen.values()) lines.push(...placeParts(parts, talk, edit, outcome));
  forgetDoubles(lines, outcome.asleep);
  for (const part of edited) if (fileOf(part) === file) lines.push(...placeGained(part, lines, edit, outcome));
}
