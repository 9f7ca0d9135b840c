/** How a text looks: its font, colours and the looks laid over them. */

import type { TextStretch } from './stretch.ts';

export const BOX_SHAPES = ['round', 'pill', 'sharp', 'under', 'frame', 'slant', 'side'] as const;
export type BoxShape = (typeof BOX_SHAPES)[number];

/** Sizes of the looks are shares of the font size. */
export type TextStyle = {
  content: string;
  fontFamily: string;
  /** Pixels of the project frame. */
  fontSize: number;
  color: string;
  bold: boolean;
  italic: boolean;
  align: 'left' | 'center' | 'right';
  strokeColor: string;
  /** Pixels. */
  strokeWidth: number;
  shadow: boolean;
  bgColor: string | null;
  lineHeight: number;
  caps?: boolean;
  spacing?: number;
  box?: BoxShape;
  glow?: { color: string; size: number };
  outline2?: { color: string; width: number };
  drop?: { color: string; x: number; y: number };
  /** Second colour of a fill that runs from top to bottom. */
  fill2?: string;
  stretch?: TextStretch;
  marks?: TextMarks;
  deco?: { kind: DecoKind; color: string };
  /** The colour of the words that have had their turn. */
  karaoke?: string;
  echo?: { color: string; count: number; x: number; y: number };
  wave?: { height: number; speed: number };
  stack?: boolean;
  accent?: { line: number; font: string; color: string };
};

export const MARK_KINDS = ['marker', 'circle', 'underline', 'color'] as const;
export type MarkKind = (typeof MARK_KINDS)[number];
export type TextMarks = { words: number[]; kind: MarkKind; color: string };

export const DECO_KINDS = ['underline', 'circle', 'dust', 'stars', 'confetti', 'sparks'] as const;
export type DecoKind = (typeof DECO_KINDS)[number];

/** The sound clips placed for a text's movement. */
export type TextSound = {
  on: boolean;
  clips: string[];
  /** What the sounds were placed for. They are only placed again once this has changed. */
  plan?: string;
};

export const DEFAULT_TEXT: TextStyle = {
  content: 'نص جديد',
  fontFamily: 'system-ui',
  fontSize: 96,
  color: '#ffffff',
  bold: true,
  italic: false,
  align: 'center',
  strokeColor: '#000000',
  strokeWidth: 0,
  shadow: true,
  bgColor: null,
  lineHeight: 1.25,
};
