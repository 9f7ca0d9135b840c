/** The keyframe button of a property: a diamond that adds a keyframe at the playhead, or removes the one there. */

import { Diamond } from 'lucide-react';
import { keyIndexAt, keyTime } from '#shared/motion/keyframes.ts';
import { listOf } from '#shared/motion/keyPaths.ts';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { seenTime, toggleKey, useStore } from '#window/state/store.ts';
import { tip } from '../panels/Tooltip.tsx';
import css from './KeyButton.module.css';

export function KeyButton({ clip, prop }: { clip: Clip; prop: string }) {
  return <Diamonds clip={clip} props={[prop]} onToggle={() => toggleKey(clip.id, prop)} />;
}

/** One diamond for several properties. */
export function Diamonds({ clip, props, onToggle }: { clip: Clip; props: readonly string[]; onToggle: () => void }) {
  const t = useT();
  const lists = props.flatMap((prop) => [listOf(clip, prop) ?? []]).filter((list) => list.length);
  const hasKeyHere = useStore(({ playhead, project }) =>
    lists.some((list) => keyIndexAt(list, keyTime(clip, seenTime(clip, playhead)), project.fps) >= 0),
  );
  return (
    <button
      type="button"
      className={css.key}
      data-keyed={hasKeyHere ? 'here' : lists.length > 0}
      {...tip(t(hasKeyHere ? 'keyRemove' : 'keyAdd'))}
      onClick={onToggle}
    >
      <Diamond size={12} strokeWidth={1.75} />
    </button>
  );
}
