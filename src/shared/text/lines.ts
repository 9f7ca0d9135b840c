/** Lines: texts and captions that are read as speech, and the moments of their words on the timeline. */

import { layerKind, shows } from '../layers/kind.ts';
import type { Clip } from '../project.ts';
import { clipEnd, TOUCH, trackClips } from '../timeline/tracks.ts';
import type { CaptionWord } from './caption.ts';
import { splitWords, startOfText } from './letters.ts';
import type { TextStyle } from './style.ts';
import { spreadWords } from './wordTimes.ts';

type Line = Clip & { text: TextStyle };

export function isLine(clip: Clip): clip is Line {
  const kind = layerKind(clip);
  return !!clip.text && (kind === 'text' || kind === 'caption');
}

/** A line's clip is named by its first letters. */
const NAME_LENGTH = 30;

export function lineName(content: string): string {
  const [row = ''] = content.trim().split('\n');
  return startOfText(row, NAME_LENGTH);
}

/** The words that begin while the caption is there: one that was cut has them all in both halves. */
export function shownWords({ caption, offset, duration }: Clip): CaptionWord[] {
  const last = offset + duration - TOUCH;
  return (caption?.words ?? []).filter(({ start }) => start >= offset - TOUCH && start < last);
}

/** The words of a line in timeline seconds. Those of a plain text share its length. */
export function lineWords(clip: Clip): CaptionWord[] {
  if (!isLine(clip)) return [];
  if (!clip.caption) return spreadWords(splitWords(clip.text.content), clip.start, clipEnd(clip));
  const by = clip.start - clip.offset;
  return shownWords(clip).map((word) => ({ ...word, start: word.start + by, end: word.end + by }));
}

/** The word before which a line is cut at a time: the nearest that isn't its first; 0 where it has just one. */
export function splitIndexAt(clip: Clip, t: number): number {
  const away = lineWords(clip).map(({ start }) => Math.abs(start - t));
  return away.length < 2 ? 0 : away.indexOf(Math.min(...away.slice(1)), 1);
}

/** A text cut before its word number `k`; the rows of both parts stay. */
export function cutText(content: string, k: number): [before: string, after: string] {
  const at = k > 0 ? [...content.matchAll(/\S+/g)][k]?.index : undefined;
  return at === undefined ? [content.trim(), ''] : [content.slice(0, at).trim(), content.slice(at).trim()];
}

/** The lines among these clips in time order, where they can be joined: neighbours of one kind on one track. */
export function joinable(project: Parameters<typeof trackClips>[0], ids: readonly string[]): Line[] {
  const lines = ids.flatMap((id) => project.clips[id] ?? []).sort((a, b) => a.start - b.start);
  const [first] = lines;
  if (!first || lines.length < 2 || lines.length < ids.length || !lines.every(isLine)) return [];
  if (lines.some((line) => line.trackId !== first.trackId || shows(line, 'caption') !== shows(first, 'caption')))
    return [];
  const row = trackClips(project, first.trackId);
  const at = row.findIndex(({ id }) => id === first.id);
  return lines.every((line, i) => row[at + i]?.id === line.id) ? lines : [];
}
