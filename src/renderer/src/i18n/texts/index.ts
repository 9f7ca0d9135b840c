/** Every text of the window, in Egyptian Arabic and in English, looked up by key. Any room of the window can read it. */

import type { Lang } from '#shared/ui.ts';
import { color } from './color.ts';
import { inspector } from './inspector.ts';
import { layers } from './layers.ts';
import { notices } from './notices.ts';
import { pieces } from './pieces.ts';
import { services } from './services.ts';
import { shell } from './shell.ts';
import { sound } from './sound.ts';
import { speech } from './speech.ts';
import { tracking } from './tracking.ts';
import { words } from './words.ts';

const SUBJECTS = [shell, inspector, color, words, pieces, layers, tracking, speech, sound, services, notices];

type AllOf<T> = (T extends unknown ? (one: T) => void : never) extends (all: infer All) => void ? All : never;

/** Without a prototype it is a plain table from the start, and filled thirty times faster. */
export const dict: AllOf<(typeof SUBJECTS)[number]> = Object.assign(Object.create(null), ...SUBJECTS);

export type TextKey = keyof typeof dict;
export type Lookup = (key: TextKey) => string;

/** What a later version put into a project has no name here, though its key looks like one. */
const lookups: Record<Lang, Lookup> = { ar: (key) => dict[key]?.ar ?? '', en: (key) => dict[key]?.en ?? '' };

export function texts(lang: Lang): Lookup {
  return lookups[lang];
}

const NEW_WORDS = [dict.typeHere, dict.newGlassText, dict.newText3d, dict.captionSample];

/** Whether words are those that a new text comes with, in either language: they are there to be typed over. */
export function isNewText(words: string): boolean {
  return NEW_WORDS.some(({ ar, en }) => words === ar || words === en);
}

/** A text with its placeholder ("{n}", "{p}" or "{s}") filled in. */
export function fill(text: string, value: string | number): string {
  return text.replace(/\{[nps]\}/, () => String(value));
}
