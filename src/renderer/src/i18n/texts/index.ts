/** Every text of the window, in Egyptian Arabic and in English, looked up by key. Any room of the window can read it. */

import type { Lang } from '#shared/ui.ts';
import { colorTexts } from './color.ts';
import { counted } from './counted.ts';
import { inspectorTexts } from './inspector.ts';
import { layerTexts } from './layers.ts';
import { noticeTexts } from './notices.ts';
import { pieceTexts } from './pieces.ts';
import { serviceTexts } from './services.ts';
import { shellTexts } from './shell.ts';
import { soundTexts } from './sound.ts';
import { speechTexts } from './speech.ts';
import { trackingTexts } from './tracking.ts';
import { wordsTexts } from './words.ts';

const SUBJECTS = [
  shellTexts,
  inspectorTexts,
  colorTexts,
  wordsTexts,
  pieceTexts,
  layerTexts,
  trackingTexts,
  speechTexts,
  soundTexts,
  serviceTexts,
  noticeTexts,
];

type AllOf<T> = (T extends unknown ? (one: T) => void : never) extends (all: infer All) => void ? All : never;

/** Without a prototype it is a plain table from the start, and filled thirty times faster. */
export const dict: AllOf<(typeof SUBJECTS)[number]> = Object.assign(Object.create(null), ...SUBJECTS);

export type TextKey = keyof typeof dict;
export type Lookup = (key: TextKey) => string;

/** Keys from a project that a later version has saved may have no text here. */
const lookups: Record<Lang, Lookup> = { ar: (key) => dict[key]?.ar ?? '', en: (key) => dict[key]?.en ?? '' };

export function texts(lang: Lang): Lookup {
  return lookups[lang];
}

const NEW_WORDS = [dict.typeHere, dict.newGlassText, dict.newText3d, dict.captionSample];

/** Whether words are those that a new text comes with, in either language: they are there to be typed over. */
export function isNewText(words: string): boolean {
  return NEW_WORDS.some(({ ar, en }) => words === ar || words === en);
}

/** A text with its placeholder ("{n}", "{p}" or "{s}") filled in. What a number counts gets the form for it. */
export function fill(text: string, value: string | number): string {
  if (typeof value === 'string') return text.replace(/\{[nps]\}/, () => value);
  return text.replace(/\{[nps]\}(?: ([\p{L}\p{M}]+))?/u, (_, noun) => (noun ? counted(value, noun) : `${value}`));
}
