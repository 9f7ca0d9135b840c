/** What follows a text that is typed, but would hold up its letters where it is long: lists of its words, and its size. */

import { type ComponentType, memo, useDeferredValue, useLayoutEffect, useRef } from 'react';
import type { Clip } from '#shared/project.ts';

/** What is shown with a text: as it was before, until the text's own field is drawn. */
export function useAfterTyping<Shown>(text: string | undefined, now: Shown): Shown {
  const isTyped = useDeferredValue(text) !== text;
  const before = useRef(now);
  useLayoutEffect(() => {
    if (!isTyped) before.current = now;
  });
  return isTyped ? before.current : now;
}

type PartOfClip = ComponentType<{ clip: Clip }>;

/** Draws a part of a clip's settings right after what was typed, in a task of its own. */
export function afterTyping(Part: PartOfClip): PartOfClip {
  const Drawn = memo(Part);
  return function AfterTyping({ clip }) {
    return <Drawn clip={useAfterTyping(clip.text?.content, clip)} />;
  };
}
