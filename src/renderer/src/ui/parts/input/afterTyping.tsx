/**
 * Defers what depends on a text while it is typed, such as a list of its words: with a long text, it would hold up the
 * letters.
 */

import { type ComponentType, memo, useDeferredValue, useLayoutEffect, useRef } from 'react';
import type { Clip } from '#shared/project.ts';

/** Returns `now`; but after a change of `text`, its value from before until the text's own field has been drawn. */
export function useAfterTyping<Shown>(text: string | undefined, now: Shown): Shown {
  const isTyped = useDeferredValue(text) !== text;
  const before = useRef(now);
  useLayoutEffect(() => {
    if (!isTyped) before.current = now;
  });
  return isTyped ? before.current : now;
}

type PartOfClip = ComponentType<{ clip: Clip }>;

/** Wraps a part of a clip's settings: it is drawn right after what was typed, in a task of its own. */
export function afterTyping(Part: PartOfClip): PartOfClip {
  const Drawn = memo(Part);
  return function AfterTyping({ clip }) {
    return <Drawn clip={useAfterTyping(clip.text?.content, clip)} />;
  };
}
