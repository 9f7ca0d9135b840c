/** The measured loudness of a media file, for the dialogs that cut by sound. */

import { useEffect, useState } from 'react';
import { assetUrl } from '#shared/mediaUrl.ts';
import type { Asset } from '#shared/project.ts';
import type { LoudnessLevels } from '#shared/speech/silence.ts';
import { loadLevels } from '#window/engine/loaded/levels.ts';

/** Undefined while the file is measured, null when it can't be. */
export function useLevels(asset: Asset | undefined): LoudnessLevels | null | undefined {
  const [measured, setMeasured] = useState<{ asset: Asset; levels: LoudnessLevels | null } | null>(null);
  useEffect(() => {
    let isShown = true;
    if (asset) loadLevels(asset).then((levels) => isShown && setMeasured({ asset, levels }));
    return () => {
      isShown = false;
    };
  }, [asset]);
  // A file that has just come is measured anew.
  const isSame = asset && measured?.levels && assetUrl(measured.asset) === assetUrl(asset);
  const isKnown = measured?.asset === asset || isSame;
  return isKnown ? measured?.levels : undefined;
}
