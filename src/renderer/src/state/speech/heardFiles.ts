/** The words that were heard in media files, before anybody corrects them. */

import { create } from 'zustand';
import type { WordSpan } from '#shared/speech/captionLines.ts';

type HeardFile = {
  words: readonly WordSpan[];
  /** The language that is spoken there. */
  language: string;
};

/** Whether somebody talks in the media files that were listened to, by the ids of their media items. */
export const filesWithTalk = new Map<string, boolean>();

/**
 * The media files that were listened to, by `speechKey`, with their words as they were heard.
 * `jobs/speech/heardWords.ts` fills it.
 */
export const useHeardFiles = create<Record<string, HeardFile>>()(() => ({}));
