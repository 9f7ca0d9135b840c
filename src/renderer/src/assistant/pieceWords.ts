/** What a piece says: of the words that a record can hold, each kind shows its own. */

import type { UiPiece } from '#shared/layers/piece.ts';
import { heldNumber, uiFields } from '#shared/pieces/kinds.ts';

export const WORDS = ['title', 'text', 'extra', 'items', 'prefix', 'suffix'] as const;
export const SAID = [...WORDS, 'number'] as const;

/** The fields that a piece shows, in its look. */
export function shownFields(piece: Pick<UiPiece, 'kind' | 'style'>): (typeof SAID)[number][] {
  const fields = new Set(uiFields(piece).flatMap((field) => (field === 'affix' ? ['prefix', 'suffix'] : field)));
  return SAID.filter((field) => fields.has(field));
}

/** All that can be read on a piece. */
export function saidOn(piece: UiPiece): Partial<UiPiece> {
  const said = shownFields(piece).flatMap((field) => {
    const value = field === 'number' ? heldNumber(piece, piece.number) : piece[field];
    return value || value === 0 ? [[field, value]] : [];
  });
  return Object.fromEntries(said);
}
