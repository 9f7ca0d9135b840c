/** Every text of the window, in Egyptian Arabic and in English, looked up by key. */

import type { Lang } from '#shared/ui.ts';
import { useStore } from '#window/state/store.ts';
import { dict } from './texts/index.ts';

export type TextKey = keyof typeof dict;
export type Lookup = (key: TextKey) => string;

/** The lookup of one language, for what is made outside a component. */
export function texts(lang: Lang): Lookup {
  return (key) => dict[key][lang];
}

const lookups: Record<Lang, Lookup> = { ar: texts('ar'), en: texts('en') };

/** The lookup function of the interface language; the component is drawn again when the language changes. */
export function useT(): Lookup {
  return lookups[useStore((state) => state.lang)];
}

/** The direction in which the interface language reads. */
export function useDir(): 'rtl' | 'ltr' {
  return useStore((state) => (state.lang === 'ar' ? 'rtl' : 'ltr'));
}

/** Whether words are those of a key, in either language. */
export function says(words: string, key: TextKey): boolean {
  return words === dict[key].ar || words === dict[key].en;
}

/** A text with its placeholder ("{n}", "{p}" or "{s}") filled in. */
export function fill(text: string, value: string | number): string {
  return text.replace(/\{[nps]\}/, () => String(value));
}
