/** Loads the loudness levels of media files, which the host measures. */

import { assetUrl, mediaUrl } from '#shared/mediaUrl.ts';
import { type Asset, isHere } from '#shared/project.ts';
import type { LoudnessLevels } from '#shared/speech/silence.ts';
import { api } from '#window/state/api.ts';
import { createLoader } from './createLoader.ts';

async function measureLevels(asset: Asset): Promise<LoudnessLevels | null> {
  const made = isHere(asset) ? await api.makeLevels(asset) : null;
  if (!made) return null;
  const answer = await fetch(mediaUrl(made.path));
  return answer.ok ? { data: new Int8Array(await answer.arrayBuffer()), perSecond: made.perSecond } : null;
}

/** Resolves with null for a file without sound, or if its sound can't be read now. */
export const { load: loadLevels } = createLoader(measureLevels, assetUrl);
