/**
 * Places the lines of one recording after an edit: each where its talk says it now, or among the unsaid ones.
 * `spokenLines.ts` calls `placeLines` for every recording that has changed. `talk.ts` says what a talk, its parts and its
 * passages are, and `lineTimes.ts` what `said` has of a line.
 */

import { countWhile } from '../../binarySearch.ts';
import { snapToFrame } from '../../numbers.ts';
import type { Clip } from '../../project.ts';
import { clampToCaption, partOfLine, storedWords, wordsOfLine } from '../../text/lines.ts';
import { partId } from '../cutClip.ts';
import { clipEnd, type Span, snapIfOnFrame } from '../tracks.ts';
import { copyLine, firstSecond, linesByPassage, type SaidLine, saidLine } from './lineTimes.ts';
import { gainedFootage, missingLines } from './missingLines.ts';
import {
  fileOf,
  followsTalk,
  type Passage,
  partsThatSay,
  partThatSays,
  playsSecond,
  silentParts,
  type Talk,
  talkAfter,
  talkOf,
  timeInPassage,
} from './talk.ts';
import {
  hasSameTiming,
  hasSameWordTimes,
  isNear,
  linesByFile,
  overlapsAny,
  recordingShift,
  type SequenceEdit,
} from './talkChanges.ts';

export type LineChanges = {
  /** The new records of lines by their ids; null for one that is no longer shown. */
  changes: Map<string, Clip | null>;
  /** The lines that nothing says now, by their ids. */
  unsaid: Map<string, Clip>;
};

/** Places the lines of the recording `file`, of which an edit has changed `footage`, and adds them to `outcome`. */
export function placeLines(edit: SequenceEdit, file: string, footage: readonly Span[], outcome: LineChanges): void {
  const { before, now, edited } = edit;
  const by = recordingShift(edit, file);
  // All of the recording was moved, and its lines move as far.
  if (by !== undefined) {
    for (const { id, start } of linesByFile(before.clips).get(file) ?? []) {
      const line = now.clips[id];
      if (line) outcome.changes.set(id, { ...line, start: snapIfOnFrame(start + by, now.fps) });
    }
    return;
  }

  const lines: SaidLine[] = [];
  /** Lines that were split with their talk: the parts of each are placed together. */
  const inParts = new Map<string, { parts: Parts; talk: Talk }>();
  for (const line of linesOfFile(edit, file)) {
    if (!isHeardAnew(line, edit, footage)) {
      lines.push(line);
      continue;
    }
    const talk = talkAfter(before.clips, now.clips, line.heardIn);
    const own = withTalkOfNow(talk, line, edit);
    const { of } = line.said;
    const others = inParts.get(`${talk?.name} ${of}`);
    if (!talk) lines.push(hideLine(own, edit, outcome));
    else if (!of) lines.push(...placeParts([own], talk, edit, outcome));
    else if (others) others.parts.push(own);
    else inParts.set(`${talk.name} ${of}`, { parts: [own], talk });
  }
  for (const { parts, talk } of inParts.values()) lines.push(...placeParts(parts, talk, edit, outcome));
  forgetDoubles(lines, outcome.unsaid);
  for (const part of edited) if (fileOf(part) === file) lines.push(...placeGained(part, lines, edit, outcome));
}

/** All lines of a recording after an edit, the unsaid ones too. */
function linesOfFile({ before, now, edited }: SequenceEdit, file: string): SaidLine[] {
  const isOfFile = ({ heardIn, said }: Clip) => {
    const talk = now.clips[heardIn ?? ''] ?? before.clips[heardIn ?? ''];
    return (talk ? fileOf(talk) : said?.file) === file;
  };
  const shown = (linesByFile(before.clips).get(file) ?? []).flatMap((was) => {
    const line = now.clips[was.id];
    // A line whose talk was put into a nest belongs to that nest now.
    const talk = now.clips[line?.heardIn ?? ''];
    const isTiedAnew = !!talk && fileOf(talk) !== file;
    const said = saidLine(was, before.clips);
    if (!line || !said || isTiedAnew) return [];
    if (line === was) return said;
    // If its talk was deleted, it may have lost the tie to it: then the one from before counts.
    const tied = { ...line, heardIn: line.heardIn ?? said.heardIn };
    return hasSameWordTimes(line, was) ? { ...said, ...tied, said: said.said } : (saidLine(tied, now.clips) ?? []);
  });
  const added = edited.filter((line) => !(line.id in before.clips) && followsTalk(line) && isOfFile(line));
  const unsaid = (now.unsaid ?? []).filter((line) => !(line.id in now.clips) && isOfFile(line));
  return [...shown, ...[...added, ...unsaid].flatMap((line) => saidLine(line, now.clips) ?? [])];
}

/** Whether a line has to be placed again after an edit, which has changed `footage`. */
function isHeardAnew(
  { id, said, heardIn }: SaidLine,
  { before, now }: SequenceEdit,
  footage: readonly Span[],
): boolean {
  // Parts of a line may come together again, and a copied clip brings its unsaid lines.
  if (said.of || !(heardIn in now.clips) || !(id in before.clips)) return true;
  return overlapsAny(footage, said);
}

/** Begins the `heardIn` of a line whose talk is gone; the name of that talk follows. */
const GONE = '~';

/** An unsaid line without its talk. It returns when a clip of the same recording says it. */
export function lineWithoutTalk(line: SaidLine, talkName: string, file: string): SaidLine {
  return { ...line, heardIn: `${GONE}${talkName}`, said: { ...line.said, file } };
}

/** The line tied to what is left of its talk; where nothing is left, without one. */
function withTalkOfNow(talk: Talk | undefined, line: SaidLine, { before, now }: SequenceEdit): SaidLine {
  const { heardIn } = line;
  if (heardIn in now.clips) return line;
  if (talk) return { ...line, heardIn: talk.parts[0].id };
  const was = before.clips[heardIn];
  if (!was) return line;
  const talkBefore = talkOf(before.clips, heardIn);
  const silent = !talkBefore && silentParts(before.clips, heardIn).find(({ id }) => id in now.clips);
  if (silent) return { ...line, heardIn: silent.id };
  return lineWithoutTalk(line, talkBefore?.name ?? heardIn, fileOf(was));
}

type Parts = [SaidLine, ...SaidLine[]];

/** Puts a line where its talk says it, and returns its new parts. `parts` are all that it consists of so far. */
function placeParts(parts: Parts, talk: Talk, edit: SequenceEdit, outcome: LineChanges): SaidLine[] {
  const { clips, fps } = edit.now;
  const { changes, unsaid } = outcome;
  for (const { id } of parts) {
    unsaid.delete(id);
    if (id in clips) changes.set(id, null);
  }
  return linesByPassage(parts, talk).flatMap(({ line, passage }) => {
    if (passage) {
      const next = lineAtPassage(passage, line, fps);
      const shown = clips[line.id];
      changes.set(line.id, shown && hasSameTiming(next, shown) ? shown : next);
      return next;
    }
    const part = partGoingOn(line, talk, edit);
    const talkNow = part && talkOf(clips, part.id);
    if (!talkNow) return hideLine(line, edit, outcome);
    return placeParts([{ ...line, heardIn: part.id }], talkNow, edit, outcome);
  });
}

/** The line where a passage of its talk says it. */
export function lineAtPassage(passage: Passage, line: SaidLine, fps: number): SaidLine {
  const { said, offset, caption } = line;
  const heardIn = partThatSays(passage, firstSecond(line)).id;
  const heard = { start: timeInPassage(passage, said.start), end: timeInPassage(passage, said.end) };
  const isThere = isNear(heard.start, line.start) && isNear(heard.end, clipEnd(line));
  const start = isThere ? line.start : snapToFrame(heard.start, fps);
  const duration = isThere ? line.duration : Math.max(1 / fps, snapToFrame(heard.end, fps) - start);
  const placed = { ...line, heardIn, start, duration };
  // A caption that was cut by itself also has the words of its other half.
  const isWhole = !caption || caption.words.length === said.words.length;
  const shown = caption && isWhole ? caption.words : wordsOfLine(line);
  // A word that was corrected while it wasn't heard can have become several.
  if (shown.length !== said.words.length) return placed;
  const time = (second: number) => offset + timeInPassage(passage, second) - start;
  const isSame = shown.every((word, i) => {
    const { start, end } = said.words[i]!;
    return isNear(time(start), word.start) && isNear(time(end), word.end);
  });
  if (isSame) return placed;
  const words = shown.map((word, i) => {
    const { start, end } = said.words[i]!;
    return clampToCaption({ offset, duration }, { ...word, start: time(start), end: time(end) });
  });
  const own = isWhole ? placed : { ...partOfLine(placed, 0, words.length), heardIn, said };
  return { ...own, ...storedWords(line, words) };
}

/** The clip that still says a line when its talk has become two, like a sound that was moved away from its video. */
function partGoingOn(line: SaidLine, talk: Talk, { before, now }: SequenceEdit): Clip | undefined {
  const talkBefore = talkOf(before.clips, line.heardIn);
  const part = talkBefore && partsThatSay(talkBefore, firstSecond(line))[0];
  const talkNow = part && part.id in now.clips ? talkOf(now.clips, part.id) : undefined;
  return talkNow && talkNow !== talk ? part : undefined;
}

/** Takes a line off the timeline and keeps it among the unsaid ones. */
function hideLine(line: SaidLine, edit: SequenceEdit, { changes, unsaid }: LineChanges): SaidLine {
  if (line.id in edit.now.clips) changes.set(line.id, null);
  const hidden = tiedToSilent(line, edit);
  unsaid.set(line.id, hidden);
  return hidden;
}

/** An unsaid line, tied to the clip that would say it if that was heard. */
function tiedToSilent(line: SaidLine, { before, now: { clips } }: SequenceEdit): SaidLine {
  const { heardIn } = line;
  if (clips[heardIn] === before.clips[heardIn]) return line;
  const second = firstSecond(line);
  if (clips[heardIn] && playsSecond(clips[heardIn], second)) return line;
  const parts = silentParts(clips, heardIn);
  const part = parts[countWhile(parts, ({ offset }) => offset <= second) - 1];
  return part && playsSecond(part, second) ? { ...line, heardIn: part.id } : line;
}

/** Keeps one of each line whose talk is gone: a talk that is cut and pasted many times would leave as many. */
function forgetDoubles(lines: readonly SaidLine[], unsaid: LineChanges['unsaid']): void {
  const known = new Set<string>();
  for (const { id, heardIn, said, text } of lines) {
    if (!heardIn.startsWith(GONE)) continue;
    const key = `${said.start.toFixed(1)} ${text.content}`;
    if (known.has(key)) unsaid.delete(id);
    known.add(key);
  }
}

/** `partId` numbers the parts of a line from 1, and copies of it from here. */
const COPIES = 100;

/** Places copies of lines for footage that a clip says since the edit, where its talk has none. */
function placeGained(part: Clip, lines: readonly SaidLine[], edit: SequenceEdit, outcome: LineChanges): SaidLine[] {
  const { clips } = edit.now;
  const was = edit.before.clips[part.id];
  const spans = gainedFootage(part, was);
  const talk = talkOf(clips, part.id);
  if (!talk || !spans.length) return [];
  const isUnsaid = ({ id }: SaidLine) => outcome.unsaid.has(id);
  // A copy whose lines were deleted doesn't get those of the original when it is switched off and on.
  const others = was?.disabled ? lines.filter((line) => isUnsaid(line) || talkOf(clips, line.heardIn) === talk) : lines;
  const shown = lines.find((line) => !isUnsaid(line) && talkOf(clips, line.heardIn) === talk);
  return missingLines(others, talk, spans, clips).flatMap((line) => {
    // A line whose talk is gone is shown itself, not a copy of it.
    const isLost = isUnsaid(line) && !(line.heardIn in clips);
    const own = isLost
      ? { ...line, trackId: shown?.trackId ?? line.trackId }
      : copyLine(line, partId(line, COPIES + edit.edited.indexOf(part)));
    return placeParts([{ ...own, heardIn: part.id }], talk, edit, outcome);
  });
}
