/** Divides the transcript into paragraphs, and these into chapters, which `Chapter.tsx` draws. */

import type { TranscriptItem } from '#shared/speech/transcript.ts';
import { endsSentence } from '#shared/text/letters.ts';
import { splitInBlocks } from '../../parts/lists/near.ts';

/** The fewest items in a paragraph, which then ends with the next sentence or pause, and the most. */
const SHORT = 30;
const LONG = 60;

/** From the first item up to, not including, the last. */
export type ItemRange = { from: number; to: number };

/** Divides the talk into parts that are easy to read. */
function paragraphsOf(items: readonly TranscriptItem[]): ItemRange[] {
  const paragraphs: ItemRange[] = [];
  let from = 0;
  for (const [i, { kind, text }] of items.entries()) {
    const length = i + 1 - from;
    const isAtPause = items[i + 1]?.kind === 'pause';
    const canEnd = length >= SHORT && (kind === 'pause' || (endsSentence(text) && !isAtPause));
    if (!canEnd && length < LONG && i < items.length - 1) continue;
    paragraphs.push({ from, to: i + 1 });
    from = i + 1;
  }
  return paragraphs;
}

/** Paragraphs in a chapter. */
const CHAPTER = 20;

/** The paragraphs in groups, so that a change in one doesn't draw the hundreds of others again. */
export function chaptersOf(items: readonly TranscriptItem[]): ItemRange[][] {
  return splitInBlocks(paragraphsOf(items), CHAPTER);
}
