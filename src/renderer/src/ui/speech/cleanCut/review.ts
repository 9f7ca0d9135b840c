/** Reviewing a clean cut: what the user decides about its cuts, and how they read among the words of the talk. */

import { countWhile } from '#shared/binarySearch.ts';
import type { HeardWord } from '#shared/media.ts';
import {
  analyse,
  type CleanOptions,
  type CutKind,
  type Decisions,
  type HeardTalk,
  overlaps,
  type ProposedCut,
} from '#shared/speech/cleanCut.ts';
import type { Span } from '#shared/timeline/tracks.ts';

export function switchCut({ byHand, kept, wanted }: Decisions, cut: ProposedCut, on: boolean): Decisions {
  const { start, end, kinds, words, isDoubtful } = cut;
  const apart = (span: Span) => !overlaps(span, cut);
  const others = kept.filter(apart);
  if (on) return { byHand, kept: others, wanted: isDoubtful ? [...wanted, { start, end }] : wanted };
  const isByHand = kinds.includes('manual');
  const left = isByHand ? byHand.filter((word) => !words.includes(word)) : byHand;
  const unwanted = wanted.filter(apart);
  // Once its words are back, there is no cut left that has to be remembered as kept.
  const isGone = kinds.length === 1 && (isByHand || unwanted.length < wanted.length);
  return { byHand: left, kept: isGone ? others : [...others, { start, end }], wanted: unwanted };
}

/** Takes a word out of the talk or puts it back. `cut` is the one that takes it out, or would. */
export function toggleWord(
  decisions: Decisions,
  word: number,
  cut: ProposedCut | undefined,
  talk: HeardTalk,
  options: CleanOptions,
): Decisions {
  const { byHand } = decisions;
  if (byHand.includes(word)) return { ...decisions, byHand: byHand.filter((other) => other !== word) };
  if (cut) return switchCut(decisions, cut, !cut.on);
  const taken = { ...decisions, byHand: [...byHand, word] };
  // Beside a pause that was kept, the two are one cut now.
  const made = analyse(talk, options, taken).find(({ words }) => words.includes(word));
  return made ? switchCut(taken, made, true) : taken;
}

/** The cut that takes out each word. */
export function cutsByWord(cuts: readonly ProposedCut[]): Map<number, ProposedCut> {
  return new Map(cuts.flatMap((cut) => cut.words.map((word) => [word, cut] as const)));
}

/** The kind as which a cut is shown that has several. */
export function mainKind({ kinds }: ProposedCut): CutKind {
  return kinds.find((kind) => kind !== 'pause') ?? 'pause';
}

/** A part of the talk's text, which is laid out only while it is in view. */
export type Paragraph = Span & { words: number[] };

/** A paragraph ends with the first pause after so many words, and at the latest after twice as many. */
const LENGTH = 60;

/** Divides the talk into paragraphs, which follow one another without a gap in time. */
export function paragraphsOf({ placed }: HeardTalk): Paragraph[] {
  const paragraphs: Paragraph[] = [];
  let words: number[] = [];
  let start = Number.NEGATIVE_INFINITY;
  for (const [i, { run, start: t }] of placed.entries()) {
    if (run === -1) continue;
    const isBreath = run !== placed[words.at(-1) ?? i]!.run;
    if (words.length >= 2 * LENGTH || (isBreath && words.length >= LENGTH)) {
      paragraphs.push({ start, end: t, words });
      words = [];
      start = t;
    }
    words.push(i);
  }
  return words.length ? [...paragraphs, { start, end: Number.POSITIVE_INFINITY, words }] : paragraphs;
}

/** What is read in a paragraph, in order: words by their index, and cuts that take out none. */
export function flowOf(
  { start, end, words }: Paragraph,
  { placed }: HeardTalk,
  cuts: readonly ProposedCut[],
): (number | ProposedCut)[] {
  const first = countWhile(cuts, (cut) => cut.start < start);
  const next = countWhile(cuts, (cut) => cut.start < end);
  const flow: (number | ProposedCut)[] = [];
  let at = 0;
  for (const cut of cuts.slice(first, next)) {
    if (cut.words.length) continue;
    while (at < words.length && placed[words[at]!]!.start <= cut.start) flow.push(words[at++]!);
    flow.push(cut);
  }
  return [...flow, ...words.slice(at)];
}

/** Words beside a cut are shown, so that it reads like the sentence it is in. */
const BESIDE = 3;
/** A word that reaches this far into a cut still counts as beside it, in seconds. */
const REACH = 0.2;

/** The indexes of the words that stay. */
export function stayingWords({ placed }: HeardTalk, byWord: ReadonlyMap<number, ProposedCut>): number[] {
  return [...placed.keys()].filter((i) => placed[i]!.run !== -1 && !byWord.get(i)?.on);
}

/** The words beside a cut. */
export function wordsBesideCut(
  { placed, words }: HeardTalk,
  staying: readonly number[],
  cut: ProposedCut,
): { before: string; after: string } {
  const ended = countWhile(staying, (i) => placed[i]!.end <= cut.start + REACH);
  const begun = countWhile(staying, (i) => placed[i]!.start < cut.end - REACH);
  // Where it is off, its own words stay too.
  const others = (beside: number[]) => beside.filter((i) => !cut.words.includes(i));
  const own = cut.on ? 0 : cut.words.length;
  return {
    before: textOf(words, others(staying.slice(Math.max(0, ended - own - BESIDE), ended)).slice(-BESIDE)),
    after: textOf(words, others(staying.slice(begun, begun + own + BESIDE)).slice(0, BESIDE)),
  };
}

export function textOf(words: readonly HeardWord[], indexes: readonly number[]): string {
  return indexes.map((i) => words[i]!.text).join(' ');
}
