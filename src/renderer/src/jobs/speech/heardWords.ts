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
import { lineWords, storedWords } from '#shared/text/lines.ts';
import { inEverySequence } from '#shared/timeline/sequences.ts';
import { followsTalk } from '#shared/timeline/talk/talk.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';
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

type Heard = Pick<Project, 'assets' | 'clips' | 'tracks' | 'speechFixes' | 'fixedWords'>;

/** The words of those files that have been heard, with the corrections that the user has made. */
export function wordsSoFar(project: Heard, assetIds: readonly string[], lang: SpeechLang): TimelineWord[] {
  const files = useHeardFiles.getState();
  const pieces = captionSources(project).flatMap(({ asset, clips }) => {
    const heard = assetIds.includes(asset.id) ? files[speechKey(asset.id, lang)] : undefined;
    if (!heard) return [];
    const words = correctedWords(heard.words, fileFixes(project, asset.id, lang));
    return clips.map((clip) => ({ clip, words }));
  });
  return onTimeline(pieces).map((word) => ({ ...word, lang }));
}

function isHeardAs({ heard = '', text }: TimelineWord, read: string): boolean {
  return [heard, text].some((one) => plain(one) === plain(read));
}

/** Whether a plain text of a talk doesn't know yet when its words are said, as one that comes from a subtitle file. */
function isUntimed(line: Clip): boolean {
  return followsTalk(line) && !line.caption && !line.wordTimes;
}

/** Adds to a plain text when its words are said, if all of them are heard while it is shown. */
function withTimes(line: Clip, words: readonly TimelineWord[]): Clip {
  let left = words.filter(({ start, end }) => end > line.start && start < clipEnd(line));
  const by = line.offset - line.start;
  const read = lineWords(line);
  const times = read.flatMap(({ text }) => {
    const at = left.findIndex((word) => isHeardAs(word, text));
    const word = left[at];
    left = left.slice(at + 1);
    return word ? { text, start: word.start + by, end: word.end + by } : [];
  });
  return times.length === read.length ? { ...line, ...storedWords(line, times) } : line;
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
    return word && isHeardAs(word, text) ? word : [];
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

/**
 * Finds the heard words of lines that don't know them. Those from earlier versions then follow corrections, and plain
 * texts lose the right words when their talk is cut.
 */
function tieOldLines(file: string, lang: SpeechLang): void {
  const { project } = get();
  const language = useHeardFiles.getState()[speechKey(file, lang)]?.language ?? lang;
  edit((draft) => {
    inEverySequence(draft, (sequence) => {
      const isUnheard = ({ fromSpeech, heard }: Clip) => fromSpeech && !heard;
      const lines = listClips(sequence.clips).filter((line) => isUnheard(line) || isUntimed(line));
      if (!lines.length) return;
      const words = wordsSoFar({ ...project, clips: sequence.clips, tracks: sequence.tracks }, [file], lang);
      const tied = lines.map((line) => {
        const timed = isUntimed(line) ? withTimes(line, words) : line;
        return isUnheard(line) ? withHeard(timed, words, language) : timed;
      });
      sequence.clips = withClips(
        sequence.clips,
        tied.filter((line, i) => line !== lines[i]),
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
