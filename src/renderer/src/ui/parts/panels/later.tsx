/**
 * Puts the parts that aren’t seen at the window’s start in their places. Their code comes once the window is shown, mostly
 * before anybody has pressed a button; from then on they are drawn like all others.
 */

import type { ComponentType } from 'react';
import { create } from 'zustand';
import type * as laterParts from '../../laterParts.ts';

type Parts = typeof laterParts;

/** Null until they have come. */
export const useParts = create<{ parts: Parts | null }>(() => ({ parts: null }));

/** `Instead` stands in the part’s place until then. */
export function later<Props extends object>(
  pick: (parts: Parts) => ComponentType<Props>,
  Instead: ComponentType = () => null,
): ComponentType<Props> {
  return function Later(props) {
    const Part = useParts(({ parts }) => parts && pick(parts));
    return Part ? <Part {...props} /> : <Instead />;
  };
}
