import type { TimelineWord } from '#shared/speech/captionLines.ts';
import { get } from '#window/state/core.ts';
import { type AutoCaptionOptions, filmEnd, linesFor } from '#window/state/speech/autoCaption.ts';
import { importSubtitles } from './subtitles.ts';

/** Puts the lines of heard words on a new top track, as one undo step. Gives their ids. */
export function makeCaptions(words: readonly TimelineWord[], options: AutoCaptionOptions): string[] {
  const { project, captionPresets } = get();
  const { as, template, captionTemplate, replace } = options;
  const preset = captionPresets.find(({ id }) => id === options.preset);
  return importSubtitles(
    linesFor(words, options, filmEnd(project)),
    { as, template, captionTemplate, from: 'zero' },
    { fromSpeech: true, replace, preset },
  );
}
