/** What the fields of a generated piece are called: that depends on its kind. */

import type { PieceKind, UiPiece } from '#shared/layers/piece.ts';
import { uiStyle } from '#shared/pieces/kinds.ts';
import type { TextKey } from '#window/i18n/index.ts';

type Names = { readonly [Kind in PieceKind]?: TextKey };

const TITLES: Names = {
  chat: 'uiAsk',
  comment: 'uiName',
  post: 'uiName',
  pinned: 'uiName',
  lower: 'uiNameLower',
  chatScreen: 'uiContact',
  chart: 'uiChartTitle',
  article: 'uiHeadline',
  wave: 'uiCentre',
};

const TEXTS: Names = {
  chat: 'uiReply',
  poll: 'uiAnswers',
  follow: 'uiAfter',
  lower: 'uiRole',
  post: 'uiPostText',
  pinned: 'uiCommentText',
};

const EXTRAS: Names = {
  price: 'uiUnder',
  lower: 'uiTag',
  chatScreen: 'uiStatus',
  post: 'uiHandle',
  pinned: 'uiPinnedLabel',
  article: 'uiSource',
  counter: 'uiChange',
};

const NUMBERS: Names = {
  poll: 'uiShareA',
  rating: 'uiStars',
  progress: 'uiPercent',
  price: 'uiPercent',
  post: 'uiLikes',
  pinned: 'uiLikes',
  wave: 'uiBars',
};

const COUNTED: Record<string, TextKey> = {
  countdown: 'uiSeconds',
  timer: 'uiSeconds',
  ring: 'uiPercent',
  bar: 'uiPercent',
};

export function titleLabel({ kind }: UiPiece): TextKey {
  return TITLES[kind] ?? 'uiTitle';
}

export function textLabel({ kind }: UiPiece): TextKey {
  return TEXTS[kind] ?? 'uiText';
}

export function extraLabel({ kind }: UiPiece): TextKey {
  return EXTRAS[kind] ?? 'uiSide';
}

export function numberLabel(piece: UiPiece): TextKey {
  const own = piece.kind === 'counter' ? COUNTED[uiStyle(piece) ?? ''] : NUMBERS[piece.kind];
  return own ?? 'uiNumber';
}
