/**
 * When lines are said, in seconds of their talk's footage; and what is left of a line where only some of its words are
 * heard, or one part of it here and another there.
 */

import type { Clip, SequenceFields } from '../../project.ts';
import { captionText } from '../../text/caption.ts';
import { splitWords } from '../../text/letters.ts';
import {
  heardInAll,
  inside,
  isLine,
  type Line,
  lineName,
  lineWords,
  partOfLine,
  shownWords,
} from '../../text/lines.ts';
import { joinedText } from '../../text/places.ts';
import { repointed } from '../clipRefs.ts';
import { pieceId } from '../parts.ts';
import { clipEnd, type Span } from '../tracks.ts';
import { covers, type Stretch, saidBy, secondIn, type Talk, talkOf } from './talk.ts';

type Clips = SequenceFields['clips'];

type SaidWord = Span & {
  /** Where this is heard, the word is shown. */
  at: number;
  /** With it, a plain text begins a row. */
  row?: boolean;
};

export type Said = Span & {
  /** There are none in a line that a hand has put elsewhere. */
  words: SaidWord[];
  /** On the parts of a line that has fallen apart with its talk: the line's id. They come together again. */
  of?: string;
  /** On lines whose talk has gone: the media item or sequence in which they were heard. */
  file?: string;
};

export type SaidLine = Line & { said: Said };

/** Seconds after which a word has been said for sure: in joined lines, it is shown until the next one begins. */
const SURELY_SAID = 0.3;

/** The places of the words with which rows of a plain text begin, but for the first. */
function rowStarts({ text, caption }: Line): number[] {
  const rows = caption ? [] : text.content.split('\n').slice(0, -1);
  let place = 0;
  return rows.map((row) => {
    place += splitWords(row).length;
    return place;
  });
}

/** When a line that lies over its talk is said. A word that was moved out of the talk stays with its neighbours. */
function saidIn(line: Line, { stretches }: Talk): Said | undefined {
  const end = clipEnd(line);
  const spoken: readonly Span[] = lineWords(line);
  const words = spoken.length ? spoken : [{ start: line.start, end }];
  const moments = words.map((word) => Math.min(word.start + SURELY_SAID, (word.start + Math.min(word.end, end)) / 2));
  const under = moments.map((t) => {
    const here = stretches.filter((stretch) => covers(stretch, t));
    return here.find(({ parts }) => parts.some(({ id }) => id === line.heardIn)) ?? here[0];
  });
  let stretch = under.find((one) => one);
  if (!stretch) return undefined;
  const start = secondIn(stretch, line.start);
  const rows = rowStarts(line);
  const said = words.map((word, i): SaidWord => {
    stretch = under[i] ?? stretch!;
    const [from, to, at] = [word.start, word.end, moments[i]!].map((t) => secondIn(stretch!, t));
    return { start: from!, end: to!, at: at!, ...(rows.includes(i) && { row: true }) };
  });
  return { start, end: secondIn(stretch, end), words: said };
}

const known = new WeakMap<Clip, SaidLine | null>();

/** A line with when it is said: as it was placed last, or else where it lies. Null where that isn't over its talk. */
export function asSaid(line: Clip, clips: Clips): SaidLine | null {
  const before = known.get(line);
  if (before !== undefined) return before;
  const talk = line.said ? undefined : talkOf(clips, line.heardIn);
  const said = isLine(line) ? (line.said ?? (talk && saidIn(line, talk))) : undefined;
  const found = said && isLine(line) ? { ...line, said } : null;
  known.set(line, found);
  return found;
}

const ELSEWHERE: Said = { start: 0, end: 0, words: [] };

/** A line as a hand has left it: said where it lies, if any of it is over its talk. */
export function laidByHand(line: Clip, clips: Clips): Clip {
  const talk = talkOf(clips, line.heardIn);
  const middle = line.start + line.duration / 2;
  const isUnder = talk?.stretches.some((stretch) => covers(stretch, middle));
  const isSaid = isUnder || (!!talk && isLine(line) && !!saidIn(line, talk));
  if (isSaid && !line.said) return line;
  const { said: _, ...left } = line;
  return isSaid ? left : { ...left, said: ELSEWHERE };
}

/** A part of a line: its words from one place up to another. */
function partOf(line: SaidLine, from: number, to: number): SaidLine {
  const { start, end, words } = line.said;
  if (from === 0 && to === words.length) return line;
  const own = words.slice(from, to);
  const span = { start: from > 0 ? own[0]!.start : start, end: to < words.length ? own.at(-1)!.end : end };
  return { ...partOfLine(line, from, to), said: { ...line.said, ...span, words: own } };
}

/** Two parts as one line, on whose clock time goes as in the footage. */
function joined(a: SaidLine, b: SaidLine): SaidLine {
  const said = { ...a.said, end: b.said.end, words: [...a.said.words, ...b.said.words] };
  const { offset, caption } = a;
  const duration = said.end - said.start;
  const time = (second: number) => offset + second - said.start;
  const words = [...shownWords(a), ...shownWords(b)].map((word, i) => {
    const { start, end } = said.words[i]!;
    return inside({ offset, duration }, { ...word, start: time(start), end: time(end) });
  });
  const text = caption
    ? { ...a.text, content: captionText(words) }
    : joinedText(a.text, b.text, b.said.words[0]!.row ? '\n' : ' ');
  return {
    ...a,
    ...{ name: lineName(text.content), said, duration, text, heard: heardInAll([a, b]) },
    ...(caption && { caption: { ...caption, words } }),
  };
}

/** What a line says, in the look of another one. */
function lookingAs(line: SaidLine, look: SaidLine): SaidLine {
  const { content, marks, stretch, accent } = line.text;
  const { name, said, heard, offset, duration, caption } = line;
  const chosen = { ...(marks && { marks }), ...(stretch && { stretch }), ...(accent && { accent }) };
  return {
    ...look,
    ...{ name, said, heard, offset, duration },
    text: { ...look.text, content, ...chosen },
    ...(caption && { caption: { ...(look.caption ?? caption), words: caption.words } }),
  };
}

/** The line once more, without what was placed for the first. */
export function asCopy(line: SaidLine, id: string): SaidLine {
  const { transitionIn, ...copy } = repointed(line, () => undefined);
  return { ...copy, text: line.text, said: line.said, id };
}

/** A word of a line, by its place there. */
type Word = { line: SaidLine; place: number; at: number };

/** Words of the parts of a line as one line again. */
function lineOf(words: readonly Word[]): SaidLine {
  const runs: { line: SaidLine; from: number; to: number }[] = [];
  for (const { line, place } of words.toSorted((a, b) => a.at - b.at)) {
    const last = runs.at(-1);
    if (last?.line === line && last.to === place) last.to++;
    else runs.push({ line, from: place, to: place + 1 });
  }
  return runs.map(({ line, from, to }) => partOf(line, from, to)).reduce(joined);
}

/** What is left of a line without the words that are heard at some seconds. */
export function withoutWords(line: SaidLine, isLeftOut: (second: number) => boolean): SaidLine | undefined {
  const left = line.said.words.flatMap(({ at }, place) => (isLeftOut(at) ? [] : { line, place, at }));
  return left.length ? lineOf(left) : undefined;
}

/** A line, and the stretch of its talk that says it; none where it isn't heard. */
export type Heard = { line: SaidLine; stretch: Stretch | undefined };

/**
 * What each stretch of a talk says of a line, and what none of them does. The line is given as the parts into which it has
 * fallen so far, those first that are shown: they stay, and the others come to them.
 */
export function heardOf(parts: readonly [SaidLine, ...SaidLine[]], talk: Talk): Heard[] {
  const [line] = parts;
  const [only] = saidBy(talk, line.said.words[0]!.at);
  const isWhole = line.said.words.every(({ at }) => {
    const by = saidBy(talk, at);
    return by.length < 2 && by[0] === only;
  });
  if (isWhole && parts.length === 1) return [{ line, stretch: only }];

  const words = new Map<Stretch | undefined, Word[]>();
  const isOwn = (part: SaidLine, stretch?: Stretch) => stretch?.parts.some(({ id }) => id === part.heardIn);
  for (const part of parts)
    for (const [place, { at }] of part.said.words.entries()) {
      const by = saidBy(talk, at);
      for (const stretch of by.length ? by : [undefined]) {
        const own = words.get(stretch) ?? [];
        words.set(stretch, own);
        // Where footage is heard twice, each place has its own line for it.
        const same = own.findIndex((word) => word.at === at);
        if (same < 0) own.push({ line: part, place, at });
        else if (isOwn(part, stretch)) own[same] = { line: part, place, at };
      }
    }

  const of = line.said.of ?? line.id;
  const left = new Set(parts);
  const rank = (stretch?: Stretch) => (stretch ? Number(!parts.some((part) => isOwn(part, stretch))) : 2);
  return [...words]
    .sort(([a], [b]) => rank(a) - rank(b))
    .map(([stretch, own], i) => {
      const look = parts.find((part) => left.has(part) && own.some((word) => word.line === part));
      const whole = lineOf(own);
      if (look) left.delete(look);
      const kept = look ? lookingAs(whole, look) : asCopy(whole, pieceId(line, i + 1));
      return { stretch, line: { ...kept, said: { ...whole.said, of } } };
    });
}
