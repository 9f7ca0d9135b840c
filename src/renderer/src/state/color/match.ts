/** Colour match: the reference that is picked, and what of it is carried over. */

import { create } from 'zustand';
import type { MatchWhat } from '#shared/color/match.ts';
import { showRef } from '../media/refs.ts';

type MatchState = {
  /** The picked reference picture. */
  refId: string | null;
  what: MatchWhat;
  /** The skin of the people in the clip stays as it is. */
  keepSkin: boolean;
  busy: boolean;
};

export const useMatch = create<MatchState>()(() => ({
  refId: null,
  what: 'both',
  keepSkin: false,
  busy: false,
}));

/** Picks the reference to match; `beside`: shows it beside the viewer too. */
export function pickMatchRef(refId: string | null, beside: boolean): void {
  useMatch.setState({ refId });
  if (beside) showRef(refId, 'side');
}
