/** Which words a motion-graphics piece shows. Its record can hold more words than its kind shows. */

import type { UiPiece } from '#shared/layers/piece.ts';
import { allowedNumber, uiFields } from '#shared/pieces/kinds.ts';

export const WORD_FIELDS = ['title', 'text', 'extra', 'items', 'prefix', 'suffix'] as const;
export const READABLE_FIELDS = [...WORD_FIELDS, 'number'] as const;

/** The fields that a piece shows, in its look. */
export function shownFields(piece: Pick<UiPiece, 'kind' | 'style'>): (typeof READABLE_FIELDS)[number][] {
  const fields = new Set(uiFields(piece).flatMap((field) => (field === 'affix' ? ['prefix', 'suffix'] : field)));
  return READABLE_FIELDS.filter((field) => fields.has(field));
}

/** All that can be read on a piece. */
export function readableContent(piece: UiPiece): Partial<UiPiece> {
  const said = shownFields(piece).flatMap((field) => {
    const value = field === 'number' ? allowedNumber(piece, piece.number) : piece[field];
    return value || value === 0 ? [[field, value]] : [];
  });
  return Object.fromEntries(said);
}
