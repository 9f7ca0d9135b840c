/**
 * Puts the parts of `lazyParts.ts` in their places. Their code is loaded once the window is shown, mostly before anybody
 * has pressed a button; from then on they are drawn like all others.
 */

import type { ComponentType } from 'react';
import { create } from 'zustand';
import type * as lazyParts from '../../lazyParts.ts';

type Parts = typeof lazyParts;

/** Null until they are loaded. */
export const useLazyParts = create<{ parts: Parts | null }>(() => ({ parts: null }));

/** Returns a component that draws a part of `lazyParts.ts`, and `Instead` until that is loaded. */
export function lazyPart<Props extends object>(
  pick: (parts: Parts) => ComponentType<Props>,
  Instead: ComponentType = () => null,
): ComponentType<Props> {
  return function LazyPart(props) {
    const Part = useLazyParts(({ parts }) => parts && pick(parts));
    return Part ? <Part {...props} /> : <Instead />;
  };
}
