/** How loud media files are. The host measures each once, when it is first asked for. */

import { mediaUrl } from '#shared/mediaUrl.ts';
import type { Asset } from '#shared/project.ts';
import type { LoudnessLevels } from '#shared/speech/silence.ts';
import { api } from '#window/state/api.ts';

const loads = new Map<string, Promise<LoudnessLevels | null>>();

/** Answers null for a file without sound, or whose sound can't be had now: it is asked for again next time. */
export function loadLevels(asset: Asset): Promise<LoudnessLevels | null> {
  const { path } = asset;
  const known = loads.get(path);
  if (known) return known;
  const load = measure(asset).catch(() => null);
  loads.set(path, load);
  load.then((levels) => levels || loads.delete(path));
  return load;
}

async function measure(asset: Asset): Promise<LoudnessLevels | null> {
  if (asset.missing || asset.cloud?.pending) return null;
  const made = await api.makeLevels(asset);
  if (!made) return null;
  const answer = await fetch(mediaUrl(made.path));
  return answer.ok ? { data: new Int8Array(await answer.arrayBuffer()), perSecond: made.perSecond } : null;
}
