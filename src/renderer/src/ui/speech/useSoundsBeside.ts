/** What else is heard during a talk that is to be cut. */

import { useEffect, useState } from 'react';
import type { Clip } from '#shared/project.ts';
import type { LoudnessLevels } from '#shared/speech/silence.ts';
import { type Beside, listenBeside } from '#window/jobs/speech/besideTalk.ts';
import { get } from '#window/state/store.ts';

/** Undefined while it is listened to. */
export function useSoundsBeside(parts: readonly Clip[], levels: LoudnessLevels | null | undefined): Beside | undefined {
  const [found, setFound] = useState<{ parts: readonly Clip[]; beside: Beside }>();
  useEffect(() => {
    let isShown = true;
    if (levels) listenBeside(get().project, { parts, levels }).then((beside) => isShown && setFound({ parts, beside }));
    return () => {
      isShown = false;
    };
  }, [parts, levels]);
  return found?.parts === parts ? found.beside : undefined;
}
