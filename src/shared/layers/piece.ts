/**
 * Generated pieces: interface mock-ups, counters, charts and other motion graphics. This is a piece's record; what each
 * kind does is in `shared/pieces`.
 */

export const PIECE_KINDS = [
  'notify',
  'follow',
  'like',
  'comment',
  'chat',
  'search',
  'counter',
  'progress',
  'poll',
  'rating',
  'toggle',
  'price',
  'lower',
  'chatScreen',
  'post',
  'notifs',
  'pinned',
  'chart',
  'article',
  'bg',
  'wave',
] as const;
export type PieceKind = (typeof PIECE_KINDS)[number];

export type UiPiece = {
  kind: PieceKind;
  style?: string;
  title: string;
  text: string;
  extra: string;
  number: number;
  accent: string;
  accent2?: string;
  theme: 'light' | 'dark' | 'glass';
  speed: number;
  items?: string;
  /** Lines of an article that the highlighter runs over. */
  hl?: number[];
  /** Seconds. */
  loop?: number;
  prefix?: string;
  suffix?: string;
  digits?: 'ar' | 'en';
  /** The clip whose sound a sound wave shows. */
  source?: string;
};
