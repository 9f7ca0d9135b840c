/**
 * Captions made from speech: their settings, and splitting the heard words into lines. `jobs/speech/makeCaptions.ts`
 * puts the lines on the timeline.
 */

import { create } from 'zustand';
import { listClips } from '#shared/motion/clipTime.ts';
import type { Clip, Project } from '#shared/project.ts';
import { all, flag, idOrName, numberWithin, oneOf, record, text } from '#shared/shape.ts';
import { DEFAULT_LINES, type SpokenLine, splitLines, type TimelineWord } from '#shared/speech/captionLines.ts';
import { talkOf } from '#shared/timeline/talk/talk.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';
import { storedJson } from '../storage.ts';
import { readCleanOptions } from './cleanCut.ts';

/** Whether the window for making them is open. */
export const useAutoCaption = create<{ open: boolean }>()(() => ({ open: false }));

export function openAutoCaption(): void {
  useAutoCaption.setState({ open: true });
}

export function closeAutoCaption(): void {
  useAutoCaption.setState({ open: false });
}

export type AutoCaptionOptions = {
  as: 'caption' | 'text';
  /** The look of captions, unless one of the user's own is chosen; '' for none. */
  captionTemplate: string;
  preset: string;
  /** The look of texts. */
  template: string;
  /** The most words on a line. */
  wordsCaption: number;
  wordsText: number;
  /** Keeps full stops and commas. */
  punctuation: boolean;
  /** Leaves hesitations out. */
  skipFillers: boolean;
  /** Removes the lines that were made from speech before. */
  replace: boolean;
};

export const DEFAULT_AUTO_CAPTION: AutoCaptionOptions = {
  as: 'caption',
  captionTemplate: 'pop',
  preset: '',
  template: 'basic-caption',
  wordsCaption: 3,
  wordsText: 5,
  punctuation: false,
  skipFillers: true,
  replace: true,
};

export const MOST_WORDS = 8;

const keptCaptionOptions = storedJson(
  'zaverel.autocaption',
  record<AutoCaptionOptions>(
    {
      as: oneOf('caption', 'text'),
      ...all(idOrName<string>, 'captionTemplate', 'template'),
      preset: text,
      ...all(numberWithin(1, MOST_WORDS), 'wordsCaption', 'wordsText'),
      ...all(flag, 'punctuation', 'skipFillers', 'replace'),
    },
    {},
    DEFAULT_AUTO_CAPTION,
  ),
);

export function readAutoCaption(): AutoCaptionOptions {
  return keptCaptionOptions.read() ?? DEFAULT_AUTO_CAPTION;
}

export function saveAutoCaption(options: AutoCaptionOptions): void {
  keptCaptionOptions.write(options);
}

/** The field that says how many words a line has. */
export function wordsField({ as }: AutoCaptionOptions): 'wordsCaption' | 'wordsText' {
  return as === 'caption' ? 'wordsCaption' : 'wordsText';
}

/** Seconds that a line lasts at least, also past the film's end. */
const SHORTEST = 0.05;

/** Splits heard words into lines, none of which lasts past `limit`. */
export function linesFor(
  words: readonly TimelineWord[],
  options: AutoCaptionOptions,
  limit = Number.POSITIVE_INFINITY,
): SpokenLine[] {
  const { punctuation, skipFillers } = options;
  const fillers = skipFillers ? readCleanOptions().fillerWords : null;
  const maxWords = options[wordsField(options)];
  const lines = splitLines(words, { ...DEFAULT_LINES, maxWords, punctuation, fillers });
  return lines.map((line) => ({ ...line, end: Math.max(line.start + SHORTEST, Math.min(line.end, limit)) }));
}

/** Where the film ends without the lines made from speech: these never make it longer. */
export function filmEnd({ clips }: Pick<Project, 'clips'>): number {
  return listClips(clips).reduce((end, clip) => (clip.fromSpeech ? end : Math.max(end, clipEnd(clip))), 0);
}

/**
 * Returns a test for lines: whether a line was made from the same talk as these words, in whatever language, so that new
 * lines take its place. Earlier versions didn't store what was heard in a line.
 */
export function isMadeOf(words: readonly TimelineWord[], { clips }: Pick<Project, 'clips'>): (line: Clip) => boolean {
  const files = new Set(words.map(({ file }) => file));
  return ({ fromSpeech, heard, heardIn }) => {
    if (!fromSpeech || !words.length) return false;
    if (heard) return files.has(heard.file);
    const talk = talkOf(clips, heardIn)?.parts[0];
    return !talk || files.has(talk.assetId);
  };
}

/** How many lines were made from speech. */
export function speechLines({ clips }: Pick<Project, 'clips'>): number {
  return listClips(clips).filter(({ fromSpeech }) => fromSpeech).length;
}
