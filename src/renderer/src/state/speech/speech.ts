/** The words that are spoken in media files. The host hears each file once for each language. */

import type { SpeechLang, WordsResult } from '#shared/media.ts';
import { assetUrl } from '#shared/mediaUrl.ts';
import type { Asset } from '#shared/project.ts';
import { api } from '../api.ts';
import { useCleanCut } from './cleanCut.ts';

/** Those under way, and those that were answered with words. */
const requests = new Map<string, Promise<WordsResult>>();

let isHearing = false;

/** From now on the windows that wait for words can show how far the host has come. */
function hearProgress(): void {
  if (isHearing) return;
  isHearing = true;
  api.onSpeech(({ assetId, progress }) =>
    useCleanCut.setState((state) => ({ progress: { ...state.progress, [assetId]: progress } })),
  );
}

/** All who ask share one answer. What couldn't be heard is asked for again next time. */
export function loadSpeech(asset: Asset, lang: SpeechLang): Promise<WordsResult> {
  hearProgress();
  const key = `${assetUrl(asset)}|${lang}`;
  const known = requests.get(key);
  if (known) return known;
  const request = api.makeWords(asset, lang).catch((): WordsResult => ({ ok: false, reason: 'failed' }));
  requests.set(key, request);
  request.then(({ ok }) => ok || requests.delete(key));
  return request;
}
