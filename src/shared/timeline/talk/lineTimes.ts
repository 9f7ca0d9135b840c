/**
 * When the words of a line are said, in seconds of the footage; and what becomes of the line when only some of them are
 * heard, or some here and others there.
 */

import type { Clip, SequenceFields } from '../../project.ts';
import { captionText } from '../../text/caption.ts';
import { splitWords } from '../../text/letters.ts';
import {
  clampToCaption,
  heardInLines,
  isLine,
  type Line,
  lineName,
  lineWords,
  partOfLine,
  storedWords,
  wordsOfLine,
} from '../../text/lines.ts';
import { joinedText } from '../../text/wordPlaces.ts';
import { mapClipRefs } from '../clipRefs.ts';
import { partId } from '../cutClip.ts';
import { clipEnd, type Span } from '../tracks.ts';
import { coversTime, followsTalk, type Passage, passagesThatSay, secondInPassage, type Talk, talkOf } from './talk.ts';

type Clips = SequenceFields['clips'];

type WordTimes = Span & {
  /** The second that decides: the word is shown where this is heard. */
  at: number;
  /** Set on a word that begins a row of a plain text. */
  row?: boolean;
};

export type SaidTimes = Span & {
  /** Empty when the user has moved the line away from its talk. */
  words: WordTimes[];
  /** On the parts of a line that was split with its talk: the id of the whole line, as which they can be joined again. */
  of?: string;
  /** On lines whose talk is gone: the media item or sequence in which they were heard. */
  file?: string;
};

/** A line that follows its talk, which says at least one of its words. */
export type SaidLine = Line & { heardIn: string; said: SaidTimes };

/** The footage second of the first word that a line has: the line is shown where this is heard. */
export function firstSecond({ said }: SaidLine): number {
  return said.words[0]!.at;
}

/** Seconds after which a word has surely been said. Its own end can be too late: it may be shown until the next one. */
const SURELY_SAID = 0.3;

/** The places of the words that begin a row of a plain text, without the first row. */
function rowStarts({ text, caption }: Line): number[] {
  const rows = caption ? [] : text.content.split('\n').slice(0, -1);
  let place = 0;
  return rows.map((row) => {
    place += splitWords(row).length;
    return place;
  });
}

/** When a line that lies over its talk is said. A word that was moved out of the talk stays with its neighbours. */
export function saidTimesOf(line: Line, { passages }: Pick<Talk, 'passages'>): SaidTimes | undefined {
  const end = clipEnd(line);
  const spoken: readonly Span[] = lineWords(line);
  const words = spoken.length ? spoken : [{ start: line.start, end }];
  const moments = words.map((word) => Math.min(word.start + SURELY_SAID, (word.start + Math.min(word.end, end)) / 2));
  const under = moments.map((t) => {
    const here = passages.filter((passage) => coversTime(passage, t));
    return here.find(({ parts }) => parts.some(({ id }) => id === line.heardIn)) ?? here[0];
  });
  let passage = under.find((one) => one);
  if (!passage) return undefined;
  const start = secondInPassage(passage, line.start);
  const rows = rowStarts(line);
  const said = words.map((word, i): WordTimes => {
    passage = under[i] ?? passage!;
    const [from, to, at] = [word.start, word.end, moments[i]!].map((t) => secondInPassage(passage!, t));
    return { start: from!, end: to!, at: at!, ...(rows.includes(i) && { row: true }) };
  });
  return { start, end: secondInPassage(passage, end), words: said };
}

const known = new WeakMap<Clip, SaidLine | null>();

/**
 * A line with the times at which it is said: those it was placed by last, or else those under it. Null when it follows no
 * talk, or has none under it.
 */
export function saidLine(line: Clip, clips: Clips): SaidLine | null {
  const before = known.get(line);
  if (before !== undefined) return before;
  let found: SaidLine | null = null;
  if (isLine(line) && followsTalk(line)) {
    const talk = line.said ? undefined : talkOf(clips, line.heardIn);
    const said = line.said ?? (talk && saidTimesOf(line, talk));
    if (said) found = { ...line, said };
  }
  known.set(line, found);
  return found;
}

const ELSEWHERE: SaidTimes = { start: 0, end: 0, words: [] };

/** A line after the user has moved it: it follows its talk from there, or stays by itself where no talk lies under it. */
export function lineMovedByHand(line: Clip, clips: Clips): Clip {
  const talk = talkOf(clips, line.heardIn);
  const middle = line.start + line.duration / 2;
  const isUnder = talk?.passages.some((passage) => coversTime(passage, middle));
  const isSaid = isUnder || (!!talk && isLine(line) && !!saidTimesOf(line, talk));
  if (isSaid && !line.said) return line;
  const { said: _, ...left } = line;
  return isSaid ? left : { ...left, said: ELSEWHERE };
}

/** The part of a line with its words from one place up to another. */
function sliceLine(line: SaidLine, from: number, to: number): SaidLine {
  const { start, end, words } = line.said;
  if (from === 0 && to === words.length) return line;
  const own = words.slice(from, to);
  const span = { start: from > 0 ? own[0]!.start : start, end: to < words.length ? own.at(-1)!.end : end };
  return { ...partOfLine(line, from, to), heardIn: line.heardIn, said: { ...line.said, ...span, words: own } };
}

/** Joins two parts of a line. Its words are timed as in the footage. */
function joinLineParts(a: SaidLine, b: SaidLine): SaidLine {
  const said = { ...a.said, end: b.said.end, words: [...a.said.words, ...b.said.words] };
  const { offset, caption } = a;
  const duration = said.end - said.start;
  const time = (second: number) => offset + second - said.start;
  const words = [...wordsOfLine(a), ...wordsOfLine(b)].map((word, i) => {
    const { start, end } = said.words[i]!;
    return clampToCaption({ offset, duration }, { ...word, start: time(start), end: time(end) });
  });
  const text = caption
    ? { ...a.text, content: captionText(words) }
    : joinedText(a.text, b.text, b.said.words[0]!.row ? '\n' : ' ');
  return {
    ...a,
    ...{ name: lineName(text.content), said, duration, text, heard: heardInLines([a, b]) },
    ...storedWords(a, words),
  };
}

/** The words of a line in the look of another one. */
function withLookOf(line: SaidLine, look: SaidLine): SaidLine {
  const { content, marks, stretch, accent } = line.text;
  const { name, said, heard, offset, duration, caption, wordTimes } = line;
  const onWords = { ...(marks && { marks }), ...(stretch && { stretch }), ...(accent && { accent }) };
  return {
    ...look,
    ...{ name, said, heard, offset, duration, wordTimes },
    text: { ...look.text, content, ...onWords },
    ...(caption && { caption: { ...(look.caption ?? caption), words: caption.words } }),
  };
}

/** A copy of a line, without the transition and sounds that were placed for it. */
export function copyLine(line: SaidLine, id: string): SaidLine {
  const { transitionIn, ...copy } = mapClipRefs(line, () => undefined);
  return { ...copy, text: line.text, heardIn: line.heardIn, said: line.said, id };
}

/** A word of a line, by its place there. */
type Word = { line: SaidLine; place: number; at: number };

/** Makes one line of words that may come from several parts of it. */
function lineFromWords(words: readonly Word[]): SaidLine {
  const runs: { line: SaidLine; from: number; to: number }[] = [];
  for (const { line, place } of words.toSorted((a, b) => a.at - b.at)) {
    const last = runs.at(-1);
    if (last?.line === line && last.to === place) last.to++;
    else runs.push({ line, from: place, to: place + 1 });
  }
  return runs.map(({ line, from, to }) => sliceLine(line, from, to)).reduce(joinLineParts);
}

/** What is left of a line without the words whose seconds are left out. */
export function withoutWords(line: SaidLine, isLeftOut: (second: number) => boolean): SaidLine | undefined {
  const left = line.said.words.flatMap(({ at }, place) => (isLeftOut(at) ? [] : { line, place, at }));
  return left.length ? lineFromWords(left) : undefined;
}

/** A line, and the passage of its talk that says it; undefined where none does. */
export type LineInPassage = { line: SaidLine; passage: Passage | undefined };

/**
 * Splits a line by the passages of its talk: each gets the words that it says, and a last part has those that none says.
 * `parts` are those that the line consists of so far, the ones on the timeline first. The new parts keep their ids and
 * looks.
 */
export function linesByPassage(parts: readonly [SaidLine, ...SaidLine[]], talk: Talk): LineInPassage[] {
  const [line] = parts;
  const [only] = passagesThatSay(talk, firstSecond(line));
  const isWhole = line.said.words.every(({ at }) => {
    const by = passagesThatSay(talk, at);
    return by.length < 2 && by[0] === only;
  });
  if (isWhole && parts.length === 1) return [{ line, passage: only }];

  const words = new Map<Passage | undefined, Word[]>();
  const isOwn = (part: SaidLine, passage?: Passage) => passage?.parts.some(({ id }) => id === part.heardIn);
  for (const part of parts)
    for (const [place, { at }] of part.said.words.entries()) {
      const by = passagesThatSay(talk, at);
      for (const passage of by.length ? by : [undefined]) {
        const own = words.get(passage) ?? [];
        words.set(passage, own);
        // Where footage is heard twice, each place has its own line for it.
        const same = own.findIndex((word) => word.at === at);
        if (same < 0) own.push({ line: part, place, at });
        else if (isOwn(part, passage)) own[same] = { line: part, place, at };
      }
    }

  const of = line.said.of ?? line.id;
  /** The parts whose look no new one has yet. */
  const left = new Set(parts);
  const rank = (passage?: Passage) => (passage ? Number(!parts.some((part) => isOwn(part, passage))) : 2);
  return [...words]
    .sort(([a], [b]) => rank(a) - rank(b))
    .map(([passage, own], i) => {
      const look = parts.find((part) => left.has(part) && own.some((word) => word.line === part));
      const whole = lineFromWords(own);
      if (look) left.delete(look);
      const kept = look ? withLookOf(whole, look) : copyLine(whole, partId(line, i + 1));
      return { passage, line: { ...kept, said: { ...whole.said, of } } };
    });
}
