/**
 * The clean cut of a talk: finds the pauses, fillers, false starts and noises to take out, by the loudness and the
 * heard words. All times are seconds of the media file.
 */

import { countWhile } from '../binarySearch.ts';
import type { HeardWord, SpeechLang } from '../media.ts';
import { endsSentence } from '../text/letters.ts';
import { mergeSpans } from '../timeline/cutting.ts';
import { type Span, spanAfter, TOUCH } from '../timeline/tracks.ts';
import { heardWithin, hearRuns, LONGEST_NOISE, type PlacedWord } from './placeWords.ts';
import { findRepeats } from './repeats.ts';
import type { LoudnessLevels } from './silence.ts';
import { autoThreshold } from './silenceLevel.ts';
import { DEFAULT_FILLERS, fillerType, plain, plainWithDoubles } from './words.ts';

export type CleanOptions = {
  /** dB from which on there is sound; null to measure it in the recording. */
  threshold: number | null;
  /** The media item for which that was set; null before any was. */
  levelOf: string | null;
  /** Seconds of the shortest plain pause that is cut. */
  minSilence: number;
  /** Seconds of silence left beside what stays. */
  padding: number;
  /** Seconds of fade on each side of a cut. */
  soft: number;
  pauses: boolean;
  fillers: boolean;
  /** What was begun, and then said again from its beginning. */
  repeats: boolean;
  /** Breaths, clicks and coughs. */
  noises: boolean;
  fillerWords: string[];
  /** The spoken language, for all speech tools. */
  lang: SpeechLang;
};

export const DEFAULT_CLEAN_CUT: CleanOptions = {
  threshold: null,
  levelOf: null,
  minSilence: 0.5,
  padding: 0.12,
  soft: 0.02,
  pauses: true,
  fillers: true,
  repeats: true,
  noises: true,
  fillerWords: DEFAULT_FILLERS,
  lang: 'ar',
};

/** In the order in which the kinds of one cut are listed. */
export const CUT_KINDS = ['pause', 'filler', 'repeat', 'noise', 'manual'] as const;
export type CutKind = (typeof CUT_KINDS)[number];

export type ProposedCut = Span & {
  id: string;
  kinds: CutKind[];
  /** The indexes of the words that it takes out, in order. */
  words: number[];
  /** Whether it is to be made. */
  on: boolean;
  /** What it takes out may be meant: it is off until the user wants it. */
  isDoubtful?: boolean;
};

/** What the user has decided about the cuts of a talk. */
export type Decisions = {
  /** The words that were taken out by hand, by their indexes. */
  byHand: readonly number[];
  /** Where cuts were switched off: what is proposed there stays off when the settings change. */
  kept: readonly Span[];
  /** Where doubtful cuts were switched on. */
  wanted: readonly Span[];
};

export const UNDECIDED: Decisions = { byHand: [], kept: [], wanted: [] };

/** The sound and the words of a talk, before anything is cut out. */
export type HeardTalk = {
  /** The stretches of the file that the film plays, in order and apart. */
  parts: readonly Span[];
  words: readonly HeardWord[];
  threshold: number;
  /** The stretches of sound. */
  runs: Span[];
  /** Where each of the words is. */
  placed: PlacedWord[];
  /** When others talk meanwhile, in order and apart. */
  others: readonly Span[];
};

/**
 * Finds the sound and the words in the stretches of a file that the film plays. The whole file is measured, as what was
 * cut out before shows where the words beside it end.
 */
export function hearTalk(
  levels: LoudnessLevels,
  stretches: readonly Span[],
  words: readonly HeardWord[],
  threshold: number | null,
  others: readonly Span[] = [],
): HeardTalk {
  const parts = mergeSpans([...stretches]);
  const level = threshold ?? autoThreshold(levels, parts[0]?.start ?? 0, parts.at(-1)?.end ?? 0);
  const heard = hearRuns(words, levels, 0, levels.data.length / levels.perSecond, level);
  return { parts, words, threshold: level, ...heardWithin(parts, heard), others };
}

/** Of two spans that only touch, neither overlaps the other. */
export function overlaps(a: Span, b: Span): boolean {
  return Math.min(a.end, b.end) - Math.max(a.start, b.start) > TOUCH;
}

/** Something to take out, which takes the silence around it along. */
type Mark = Span & Pick<ProposedCut, 'words' | 'isDoubtful'> & { kind: CutKind };

/** Seconds. */
const SHORTEST_NOISE = 0.12;

/** Beside these a word isn't there to fill time: "يعني ايه" asks what something means. */
const WHAT = new Set(['ايه', 'ماذا', 'what'].map(plain));

/** Words. */
const LONGEST_QUESTION = 12;

/** Whether the question before a word has the same word, which then answers it: "يعني ايه بوكيه؟ يعني الخلفية". */
function isAsked(word: string, before: readonly string[]): boolean {
  if (!/[?؟]$/.test(before.at(-1) ?? '')) return false;
  const question = before.slice(-LONGEST_QUESTION);
  const from = question.slice(0, -1).findLastIndex(endsSentence) + 1;
  return question.slice(from).some((one) => plain(one) === plain(word));
}

function marksOf({ words, runs, placed }: HeardTalk, options: CleanOptions, byHand: readonly number[]): Mark[] {
  const marks: Mark[] = [];
  const taken = new Set<number>();
  const heard = [...placed.keys()].filter((i) => placed[i]!.run !== -1);
  const mark = (kind: CutKind, chosen: number[], isDoubtful = false) => {
    const left = chosen.filter((i) => !taken.has(i));
    const there = left.filter((i) => placed[i]!.run !== -1);
    if (!there.length) return;
    marks.push({ kind, words: left, start: placed[there[0]!]!.start, end: placed[there.at(-1)!]!.end, isDoubtful });
    for (const i of left) taken.add(i);
  };

  const isFiller = (i: number, at: number) => {
    const [last, next] = [heard[at - 1], heard[at + 1]].map((j) => words[j ?? -1]?.text);
    const type = fillerType(words[i]!.text, options.fillerWords, next, last);
    if (type !== 'word') return type === 'sound';
    const isInSameRun = (j: number | undefined) => j !== undefined && placed[j]!.run === placed[i]!.run;
    const beside = [heard[at - 1], heard[at + 1]].filter(isInSameRun);
    const before = heard.slice(Math.max(0, at - LONGEST_QUESTION), at).map((j) => words[j]!.text);
    if (isAsked(words[i]!.text, before)) return false;
    // Within flowing speech, the word may well be meant.
    return beside.length < 2 && !beside.some((j) => WHAT.has(plain(words[j!]!.text)));
  };
  const fillers = new Set(options.fillers || options.repeats ? heard.filter(isFiller) : []);
  if (options.fillers) for (const i of fillers) mark('filler', [i]);

  const doubtful: number[][] = [];
  if (options.repeats) {
    const talk = heard.filter((i) => !fillers.has(i));
    const said = talk.map((i) => {
      const { text } = words[i]!;
      const { start, end } = placed[i]!;
      return { text, word: plainWithDoubles(text), start, end };
    });
    for (const { from, again, isDoubtful } of findRepeats(said)) {
      const first = talk[from]!;
      const attempt = Array.from({ length: talk[again]! - first }, (_, i) => first + i);
      if (isDoubtful) doubtful.push(attempt);
      else mark('repeat', attempt);
    }
  }
  for (const i of byHand) if (placed[i]) mark('manual', [i]);
  for (const attempt of doubtful) mark('repeat', attempt, true);

  if (options.noises && heard.length) {
    const spoken = new Set(placed.map(({ run }) => run));
    for (const [i, { start, end }] of runs.entries()) {
      const length = end - start;
      const isNoise = !spoken.has(i) && length >= SHORTEST_NOISE - TOUCH && length <= LONGEST_NOISE + TOUCH;
      if (isNoise) marks.push({ kind: 'noise', words: [], start, end });
    }
  }
  return marks.sort((a, b) => a.start - b.start);
}

/** Seconds. Sound that is left over in shorter pieces goes too. */
const SHORTEST_SOUND = 0.06;
const SHORTEST_CUT = 0.05;

/** What is left of a stretch of sound without these spans, which are in order and apart. */
function leftOf({ start, end }: Span, spans: readonly Span[]): Span[] {
  const left: Span[] = [];
  let from = start;
  for (let i = spanAfter(spans, start); i < spans.length && spans[i]!.start < end; i++) {
    left.push({ start: from, end: spans[i]!.start });
    from = spans[i]!.end;
  }
  return [...left, { start: from, end }].filter((piece) => piece.end - piece.start >= SHORTEST_SOUND - TOUCH);
}

/** The stretch to cut between two pieces of sound that stay; `marks` are those in it. */
function cutIn(gap: Span, marks: readonly Mark[], talk: Span, { pauses, minSilence, padding }: CleanOptions): Span {
  const isFirst = gap.start <= talk.start + TOUCH;
  const isLast = gap.end >= talk.end - TOUCH;
  if (!marks.length) {
    const isCut = pauses && gap.end - gap.start >= minSilence - TOUCH;
    if (!isCut) return { start: gap.start, end: gap.start };
    return { start: gap.start + (isFirst ? 0 : padding), end: gap.end - (isLast ? 0 : padding) };
  }
  const start = Math.max(gap.start, marks[0]!.start);
  const end = Math.min(gap.end, Math.max(...marks.map((mark) => mark.end)));
  if (!pauses) return { start, end };
  return {
    start: isFirst ? gap.start : Math.min(start, gap.start + padding),
    end: isLast ? gap.end : Math.max(end, gap.end - padding),
  };
}

/** What to cut out of a talk, in time order. What the user keeps and what is doubtful is proposed too, but off. */
export function analyse(
  talk: HeardTalk,
  options: CleanOptions,
  { byHand, kept, wanted }: Decisions = UNDECIDED,
): ProposedCut[] {
  const isWanted = (mark: Mark) => wanted.some((span) => overlaps(span, mark));
  const isOffered = (mark: Mark) => mark.isDoubtful && !isWanted(mark);
  /** Whether others talk meanwhile: they would lose words. */
  const isTalkedOver = (mark: Mark) => {
    const next = talk.others[spanAfter(talk.others, mark.start + TOUCH)];
    return !!next && overlaps(next, mark) && mark.kind !== 'manual' && !isWanted(mark);
  };
  const found = marksOf(talk, options, byHand).filter((mark) => !isTalkedOver(mark));
  const marks = found.filter((mark) => !isOffered(mark));
  const marked = mergeSpans(marks);
  const staying = mergeSpans([...talk.runs, ...talk.others].flatMap((sound) => leftOf(sound, marked)));
  if (!talk.runs.some((run) => leftOf(run, marked).length)) return [];

  const cuts = talk.parts
    .flatMap((part) => cutsIn(part, staying, marks, options))
    .map((cut) => ({ ...cut, on: !kept.some((span) => overlaps(span, cut)) }));
  const offered = found.filter(isOffered).map(({ start, end, kind, words }): ProposedCut => {
    return { start, end, id: idAt(start), kinds: [kind], words, on: false, isDoubtful: true };
  });
  return [...cuts, ...offered].sort((a, b) => a.start - b.start);
}

/** The cuts between what stays in a part of the talk. */
function cutsIn(
  part: Span,
  staying: readonly Span[],
  marks: readonly Mark[],
  options: CleanOptions,
): Omit<ProposedCut, 'on'>[] {
  const inside = staying.slice(
    spanAfter(staying, part.start + TOUCH),
    countWhile(staying, ({ start }) => start < part.end - TOUCH),
  );
  const starts = [part.start, ...inside.map(({ end }) => end)];
  const ends = [...inside.map(({ start }) => start), part.end];
  const cuts = [];
  let next = countWhile(marks, ({ start }) => start < part.start);
  for (const [i, start] of starts.entries()) {
    const gap = { start, end: ends[i]! };
    const first = next;
    while (next < marks.length && marks[next]!.start < gap.end) next++;
    const own = marks.slice(first, next).filter((mark) => overlaps(mark, gap));
    if (gap.end - gap.start < SHORTEST_CUT - TOUCH) continue;
    const cut = cutIn(gap, own, part, options);
    if (cut.end - cut.start < SHORTEST_CUT - TOUCH) continue;
    cuts.push({
      ...cut,
      id: idAt(cut.start),
      kinds: own.length ? CUT_KINDS.filter((kind) => own.some((mark) => mark.kind === kind)) : ['pause' as const],
      words: own.flatMap(({ words }) => words).sort((a, b) => a - b),
    });
  }
  return cuts;
}

function idAt(start: number): string {
  return `c${Math.round(start * 100)}`;
}

/** The words that stay when the cuts are made, in order. */
export function wordsLeft({ words, placed }: HeardTalk, cuts: readonly ProposedCut[]): string[] {
  const gone = new Set(cuts.flatMap((cut) => (cut.on ? cut.words : [])));
  return words.filter((_, i) => placed[i]!.run !== -1 && !gone.has(i)).map(({ text }) => text);
}
