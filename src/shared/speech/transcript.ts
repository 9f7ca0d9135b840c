/** The film's talk as a row of words and pauses, by which it can be cut. */

import { countWhile } from '../binarySearch.ts';
import type { SpeechLang } from '../media.ts';
import { type Span, TOUCH } from '../timeline/tracks.ts';
import type { TimelineWord } from './captionLines.ts';
import { plain } from './words.ts';

/** Seconds. A shorter stretch without words belongs to the word before it. */
export const MIN_PAUSE = 0.25;

export type TranscriptItem = Span & {
  /** "unheard" is sound in which no words were looked for yet. */
  kind: 'word' | 'pause' | 'unheard';
  /** Empty for a pause, the file's name for unheard sound. */
  text: string;
  /** The media item that is heard, and a word's place among the words there. */
  file?: string;
  index?: number;
  /** What is really said, where it was corrected. */
  fixed?: string;
};

/** The key under which a project keeps the corrections of a file in a language. */
export function speechKey(assetId: string, lang: SpeechLang): string {
  return `${assetId}|${lang}`;
}

function pause(start: number, end: number): TranscriptItem {
  return { kind: 'pause', start, end, text: '' };
}

/** The words and the pauses between them, without gaps up to the end of the film. */
export function transcriptItems(
  words: readonly TimelineWord[],
  filmEnd: number,
  minPause = MIN_PAUSE,
): TranscriptItem[] {
  const [first] = words;
  if (!first) return [];
  const items = first.start >= minPause ? [pause(0, first.start)] : [];
  for (const [i, { text, start, end, file, index, fixed }] of words.entries()) {
    const next = words[i + 1]?.start ?? filmEnd;
    const isLong = next - end >= minPause;
    items.push({ kind: 'word', start, end: isLong ? end : Math.max(end, next), text, file, index, fixed });
    if (isLong) items.push(pause(end, next));
  }
  return items;
}

/** Seconds. Shorter sound is an effect. */
const SHORTEST_TALK = 2;

/** Sound on the timeline in which no words were looked for yet. */
export type UnheardSound = Span & { name: string; file: string };

/** Puts these sounds, which are in time order, into the pauses that they fill. One that is mostly under talk is music. */
export function withUnheard(
  items: readonly TranscriptItem[],
  sounds: readonly UnheardSound[],
): readonly TranscriptItem[] {
  const inPauses = new Map<TranscriptItem, UnheardSound[]>();
  for (const sound of sounds) {
    const item = items[itemAt(items, (sound.start + sound.end) / 2)];
    if (item?.kind !== 'pause') continue;
    const within = Math.min(sound.end, item.end) - Math.max(sound.start, item.start);
    if (within < SHORTEST_TALK || 2 * within < sound.end - sound.start) continue;
    inPauses.set(item, [...(inPauses.get(item) ?? []), sound]);
  }
  return inPauses.size ? items.flatMap((item) => partsOf(item, inPauses.get(item) ?? [])) : items;
}

/** A pause as the sounds in it and the silences between them. */
function partsOf(item: TranscriptItem, sounds: readonly UnheardSound[]): TranscriptItem[] {
  const parts: TranscriptItem[] = [];
  let from = item.start;
  for (const { start, end, name, file } of sounds) {
    if (start - from >= MIN_PAUSE) {
      parts.push(pause(from, start));
      from = start;
    }
    const to = item.end - end >= MIN_PAUSE ? end : item.end;
    if (to <= from) continue;
    parts.push({ kind: 'unheard', start: from, end: to, text: name, file });
    from = to;
  }
  return from < item.end ? [...parts, { ...item, start: from }] : parts;
}

/** What goes when the items from `a` to `b` are deleted, which may be the other way round. */
export function cutRange(items: readonly TranscriptItem[], a: number, b: number): Span | null {
  const first = Math.max(0, Math.min(a, b));
  const last = Math.min(items.length - 1, Math.max(a, b));
  if (first > last) return null;
  const { start, kind } = items[first]!;
  const { end, kind: lastKind } = items[last]!;
  const after = items[last + 1];
  // Two pauses in a row would stay.
  const joinsPauses = kind === 'word' && lastKind === 'word' && items[first - 1]?.kind === 'pause';
  return { start, end: joinsPauses && after?.kind === 'pause' ? after.end : end };
}

/** The index of the item that is said at a time; −1 before the first. */
export function itemAt(items: readonly TranscriptItem[], t: number): number {
  return countWhile(items, ({ start }) => start <= t + TOUCH) - 1;
}

type Compared = { at: number; word: string };

const known = new WeakMap<readonly TranscriptItem[], Compared[]>();

/** The words as they are compared. They are kept with the items: a search asks for them at each letter. */
function comparedWords(items: readonly TranscriptItem[]): Compared[] {
  const words =
    known.get(items) ?? items.flatMap(({ kind, text }, at) => (kind === 'word' ? { at, word: plain(text) } : []));
  known.set(items, words);
  return words;
}

/**
 * Where a query is said, as first and last item. One term is found inside words too; of several, the first can have a
 * prefix joined to it, and the last can still be half typed.
 */
export function findMatches(items: readonly TranscriptItem[], query: string): [first: number, last: number][] {
  const terms = query.split(/\s+/).map(plain).filter(Boolean);
  const [only, ...others] = terms;
  if (!only) return [];
  const words = comparedWords(items);
  const last = terms.length - 1;
  const fits = (term: string, word: string, i: number) => {
    if (!others.length) return word.includes(term);
    if (i === 0) return word.endsWith(term);
    return i === last ? word.startsWith(term) : word === term;
  };
  return words.flatMap(({ at }, p) => {
    const end = words[p + last];
    const isSaid = end && terms.every((term, i) => fits(term, words[p + i]!.word, i));
    return isSaid ? [[at, end.at]] : [];
  });
}
