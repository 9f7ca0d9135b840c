/** Colour match: the picked reference, and what of it is taken over. `jobs/color/match.ts` makes the match. */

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
