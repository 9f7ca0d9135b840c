/** The diamond of one property: adds a keyframe at the playhead, or removes the one there. */

import { Diamond } from 'lucide-react';
import { keyIndexAt, keyTime } from '#shared/motion/keyframes.ts';
import { listOf } from '#shared/motion/keyPaths.ts';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { seenTime, toggleKey, useStore } from '#window/state/store.ts';
import css from './KeyButton.module.css';
import { tip } from './Tooltip.tsx';

export function KeyButton({ clip, prop }: { clip: Clip; prop: string }) {
  const t = useT();
  const list = listOf(clip, prop);
  const here = useStore(
    ({ playhead, project }) => !!list && keyIndexAt(list, keyTime(clip, seenTime(clip, playhead)), project.fps) >= 0,
  );
  return (
    <button
      type="button"
      className={css.key}
      data-keyed={here ? 'here' : !!list?.length}
      {...tip(t(here ? 'keyRemove' : 'keyAdd'))}
      onClick={() => toggleKey(clip.id, prop)}
    >
      <Diamond size={12} strokeWidth={1.75} />
    </button>
  );
}
