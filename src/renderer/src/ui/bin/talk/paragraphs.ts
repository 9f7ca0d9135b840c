import type { TranscriptItem } from '#shared/speech/transcript.ts';
import { endsSentence } from '#shared/text/letters.ts';
import { splitInBlocks } from '../../parts/lists/near.ts';

/** Items that a paragraph has at least, before it ends with a sentence or a pause, and at most. */
const SHORT = 30;
const LONG = 60;

/** From the first item up to, not including, the last. */
export type ItemRange = { from: number; to: number };

/** The talk in parts that are easy to read. */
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

/** The paragraphs in groups, so that what happens in one asks nothing of the hundreds of others. */
export function chaptersOf(items: readonly TranscriptItem[]): ItemRange[][] {
  return splitInBlocks(paragraphsOf(items), CHAPTER);
}
