/** The words that are spoken in media files. The host hears each file once for each language. */

import type { SpeechLang, WordsResult } from '#shared/media.ts';
import { assetUrl } from '#shared/mediaUrl.ts';
import type { Asset } from '#shared/project.ts';
import { withoutNotes } from '#shared/speech/words.ts';
import { api } from '../api.ts';
import { useCleanCut } from './cleanCut.ts';
import { filesWithTalk } from './heardFiles.ts';

/** The requests that are running, and those that were answered with words. */
const requests = new Map<string, Promise<WordsResult>>();

let isHearing = false;

/** From now on the windows that wait for words can show the host's progress. */
function hearProgress(): void {
  if (isHearing) return;
  isHearing = true;
  api.onSpeech(({ assetId, progress }) =>
    useCleanCut.setState((state) => ({ progress: { ...state.progress, [assetId]: progress } })),
  );
}

/**
 * Removes the texts of sounds, which the model writes down too. They keep their places, so that the other words keep
 * their indices.
 */
function withoutSoundNotes(result: WordsResult): WordsResult {
  if (!result.ok) return result;
  const { words } = result.speech;
  const texts = withoutNotes(words.map(({ text }) => text));
  return { ok: true, speech: { ...result.speech, words: words.map((word, i) => ({ ...word, text: texts[i]! })) } };
}

/** Loads the words of a file. Equal requests share one answer; a failed one is made again next time. */
export function loadSpeech(asset: Asset, lang: SpeechLang): Promise<WordsResult> {
  hearProgress();
  const key = `${assetUrl(asset)}|${lang}`;
  const known = requests.get(key);
  if (known) return known;
  const request = api
    .makeWords(asset, lang)
    .then(withoutSoundNotes, (): WordsResult => ({ ok: false, reason: 'failed' }));
  requests.set(key, request);
  request.then((result) => {
    if (!result.ok) requests.delete(key);
    // Listened to in a wrong language, talk can be without words.
    else if (!filesWithTalk.get(asset.id))
      filesWithTalk.set(
        asset.id,
        result.speech.words.some(({ text }) => text.trim()),
      );
  });
  return request;
}
