/** The colours of a piece's cards and words. */

import type { UiPiece } from '#shared/layers/piece.ts';

export type PieceTheme = {
  /** The colour of a card. */
  card: string;
  ink: string;
  /** Secondary text, and inactive icons. */
  sub: string;
  /** The edge of a card. */
  line: string;
  /** Tracks, fields and pressed buttons. */
  soft: string;
  /** Letters without a card, and their edge, which keeps them readable on any video. */
  bare: string;
  shade: string;
};

const DARK_LETTERS = { bare: '#111318', shade: 'rgba(255, 255, 255, 0.8)' };
const WHITE_LETTERS = { bare: '#ffffff', shade: 'rgba(0, 0, 0, 0.6)' };

export const THEMES: Record<UiPiece['theme'], PieceTheme> = {
  light: {
    ...{ card: '#ffffff', ink: '#111318', sub: '#6b7280', line: 'rgba(0, 0, 0, 0.08)', soft: '#eef0f4' },
    ...DARK_LETTERS,
  },
  dark: {
    ...{ card: '#17191f', ink: '#f3f4f6', sub: '#9aa1ad', line: 'rgba(255, 255, 255, 0.09)', soft: '#272b35' },
    ...WHITE_LETTERS,
  },
  glass: {
    card: 'rgba(255, 255, 255, 0.2)',
    // Letters in this colour get an edge, since the video behind the card can be white. Letters on an accent colour are
    // "#ffffff" instead, and get none.
    ink: 'rgba(255, 255, 255, 1)',
    sub: 'rgba(255, 255, 255, 0.8)',
    line: 'rgba(255, 255, 255, 0.4)',
    soft: 'rgba(255, 255, 255, 0.24)',
    ...WHITE_LETTERS,
  },
};
