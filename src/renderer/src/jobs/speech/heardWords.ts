/** The words heard in the film, each at its moment on the timeline. */

import { countWhile } from '#shared/binarySearch.ts';
import type { SpeechLang } from '#shared/media.ts';
import { assetUrl } from '#shared/mediaUrl.ts';
import { listClips, withClips } from '#shared/motion/clipTime.ts';
import type { Asset, Clip, Project } from '#shared/project.ts';
import { bare, onTimeline, type TimelineWord, wordSpans } from '#shared/speech/captionLines.ts';
import { heardLineOf, withCorrections } from '#shared/speech/heardLine.ts';
import { speechKey } from '#shared/speech/transcript.ts';
import { correctedWords, fileFixes } from '#shared/speech/wordFixes.ts';
import { plain } from '#shared/speech/words.ts';
import { lineWords } from '#shared/text/lines.ts';
import { inEverySequence } from '#shared/timeline/sequences.ts';
import { loadLevels } from '#window/engine/loaded/levels.ts';
import { get } from '#window/state/core.ts';
import { edit } from '#window/state/history.ts';
import { captionSources } from '#window/state/speech/captionSources.ts';
import { useHeardFiles } from '#window/state/speech/heardFiles.ts';
import { loadSpeech } from '#window/state/speech/speech.ts';

export { useHeardFiles };

/** Why a file was not heard: the speech model isn't there, or it went wrong. */
type HearingProblem = 'missing' | 'failed';

export type HeardResult = { words: TimelineWord[]; problem: HearingProblem | null };

/** The address that each file had when it was heard: a file that has changed has another one. */
const heardAt = new Map<string, string>();

async function hearMediaFile(asset: Asset, lang: SpeechLang): Promise<HearingProblem | null> {
  const key = speechKey(asset.id, lang);
  const address = assetUrl(asset);
  if (heardAt.get(key) === address) return null;
  const [result, levels] = await Promise.all([loadSpeech(asset, lang), loadLevels(asset)]);
  const { words, language } = result.ok ? result.speech : { words: [], language: '' };
  if (!result.ok && result.reason !== 'noSound') return result.reason;
  heardAt.set(key, address);
  useHeardFiles.setState({
    [key]: { words: wordSpans(words, levels, asset.duration), language: language || lang },
  });
  return null;
}

type Heard = Pick<Project, 'assets' | 'clips' | 'tracks' | 'speechFixes'>;

/** The words of those files that have been heard, with the corrections that the user has made. */
export function wordsSoFar(project: Heard, assetIds: readonly string[], lang: SpeechLang): TimelineWord[] {
  const files = useHeardFiles.getState();
  const pieces = captionSources(project).flatMap(({ asset, clips }) => {
    const heard = assetIds.includes(asset.id) ? files[speechKey(asset.id, lang)] : undefined;
    if (!heard) return [];
    const words = correctedWords(heard.words, fileFixes(project.speechFixes, asset.id, lang));
    return clips.map((clip) => ({ clip, words }));
  });
  return onTimeline(pieces).map((word) => ({ ...word, lang }));
}

/** Seconds after which a word is surely the one that is heard. */
const BEGUN = 0.3;

/**
 * Adds to a line the heard words that it shows, if its text matches them. The text then has the corrections made so
 * far.
 */
function withHeard(line: Clip, words: readonly TimelineWord[], language: string): Clip {
  const read = lineWords(line);
  const said = read.flatMap(({ text, start, end }) => {
    const t = Math.min(start + BEGUN, (start + end) / 2);
    const word = words[countWhile(words, (one) => one.start <= t) - 1];
    return word && [word.heard, word.text].some((one = '') => plain(one) === plain(text)) ? word : [];
  });
  const isBare = read.every(({ text }) => text === bare(text));
  const heard = said.length === read.length && heardLineOf(said, language, isBare);
  if (!heard) return line;
  const uncorrected = heard.words.map(({ fixed, ...word }) => word);
  return withCorrections(
    { ...line, heard: { ...heard, words: uncorrected } },
    new Map(heard.words.map((word) => [word.index, word])),
  );
}

/** Finds the heard words of lines from earlier versions, which didn't store them, so that they follow corrections. */
function tieOldLines(file: string, lang: SpeechLang): void {
  const { project } = get();
  const language = useHeardFiles.getState()[speechKey(file, lang)]?.language ?? lang;
  edit((draft) => {
    inEverySequence(draft, (sequence) => {
      const lines = listClips(sequence.clips).filter(({ fromSpeech, heard }) => fromSpeech && !heard);
      if (!lines.length) return;
      const words = wordsSoFar({ ...project, clips: sequence.clips, tracks: sequence.tracks }, [file], lang);
      sequence.clips = withClips(
        sequence.clips,
        lines.map((line) => withHeard(line, words, language)),
      );
    });
  }, false);
}

/**
 * Listens to media files, one after the other, and returns the words that the timeline plays of them. `onFile` is
 * called before each file; after `signal`, no more are begun.
 */
export async function heardWords(
  assetIds: readonly string[],
  lang: SpeechLang,
  onFile?: (assetId: string, index: number, count: number) => void,
  signal?: AbortSignal,
): Promise<HeardResult> {
  const files = captionSources(get().project)
    .map(({ asset }) => asset)
    .filter(({ id }) => assetIds.includes(id));
  let problem: HearingProblem | null = null;
  for (const [i, asset] of files.entries()) {
    if (signal?.aborted) break;
    onFile?.(asset.id, i, files.length);
    problem = (await hearMediaFile(asset, lang)) ?? problem;
    tieOldLines(asset.id, lang);
  }
  return { words: wordsSoFar(get().project, assetIds, lang), problem };
}
