/** The words heard in the film, each at its moment on the timeline. */

import type { SpeechLang } from '#shared/media.ts';
import { assetUrl } from '#shared/mediaUrl.ts';
import type { Asset, Project } from '#shared/project.ts';
import { onTimeline, type TimelineWord, wordSpans } from '#shared/speech/captionLines.ts';
import { speechKey } from '#shared/speech/transcript.ts';
import { corrected } from '#shared/speech/wordFixes.ts';
import { loadLevels } from '#window/engine/loaded/levels.ts';
import { get } from '#window/state/core.ts';
import { captionSources } from '#window/state/speech/captionSources.ts';
import { knowHeard } from '#window/state/speech/corrections.ts';
import { useHeardFiles } from '#window/state/speech/heardFiles.ts';
import { loadSpeech } from '#window/state/speech/speech.ts';

export { useHeardFiles };

/** Why a file was not heard: the speech model isn't there, or it went wrong. */
type HearingProblem = 'missing' | 'failed';

export type HeardResult = { words: TimelineWord[]; problem: HearingProblem | null };

/** The addresses under which these files were heard: a new take has another one. */
const heardAt = new Map<string, string>();

async function hear(asset: Asset, lang: SpeechLang): Promise<HearingProblem | null> {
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
    const key = speechKey(asset.id, lang);
    const heard = assetIds.includes(asset.id) ? files[key] : undefined;
    if (!heard) return [];
    const words = corrected(heard.words, project.speechFixes?.[key]);
    return clips.map((clip) => ({ clip, words }));
  });
  return onTimeline(pieces).map((word) => ({ ...word, lang }));
}

/**
 * Listens to media files, one after the other, and gives the words that the timeline then plays of them. `onFile` is told
 * of each file before its turn; after `signal`, no more are begun.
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
    problem = (await hear(asset, lang)) ?? problem;
    knowHeard(asset.id, lang);
  }
  return { words: wordsSoFar(get().project, assetIds, lang), problem };
}
