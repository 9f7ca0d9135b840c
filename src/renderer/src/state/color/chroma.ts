/** The chroma keys of clips. */

import { type ChromaKey, DEFAULT_CHROMA } from '#shared/color/chroma.ts';
import { isFootage } from '#shared/layers/kind.ts';
import { putList } from '#shared/motion/keyPaths.ts';
import { set } from '../core.ts';
import { editWhole } from '../timeline/clips.ts';
import { changeRecord } from '../timeline/editRecord.ts';

/**
 * Changes the key of a video or picture, which begins with the usual green; what has keyframes gets one at the playhead.
 * Null takes it off, with its keyframes.
 */
export function setChroma(id: string, patch: Partial<ChromaKey> | null, history = true): void {
  editWhole(
    id,
    (clip) => {
      if (!isFootage(clip)) return;
      if (patch) {
        clip.chroma = { ...DEFAULT_CHROMA, ...clip.chroma };
        changeRecord(clip, 'chroma', patch);
        return;
      }
      delete clip.chroma;
      for (const path of Object.keys(clip.keys ?? {})) if (path.startsWith('chroma.')) putList(clip, path, []);
    },
    history,
  );
  if (!patch) set({ chromaView: false, pickingChroma: false });
}
