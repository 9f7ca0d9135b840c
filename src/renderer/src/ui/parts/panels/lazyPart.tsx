/**
 * Puts the parts that aren’t seen at the window’s start in their places. Their code comes once the window is shown, mostly
 * before anybody has pressed a button; from then on they are drawn like all others.
 */

import type { ComponentType } from 'react';
import { create } from 'zustand';
import type * as lazyParts from '../../lazyParts.ts';

type Parts = typeof lazyParts;

/** Null until they have come. */
export const useLazyParts = create<{ parts: Parts | null }>(() => ({ parts: null }));

/** `Instead` stands in the part’s place until then. */
export function lazyPart<Props extends object>(
  pick: (parts: Parts) => ComponentType<Props>,
  Instead: ComponentType = () => null,
): ComponentType<Props> {
  return function Later(props) {
    const Part = useLazyParts(({ parts }) => parts && pick(parts));
    return Part ? <Part {...props} /> : <Instead />;
  };
}
