/** The user's favourite fonts, and those picked last. */

import { get, set } from '../core.ts';

const MOST_RECENT = 8;

export function toggleFontFav(family: string): void {
  const others = get().fontFavs.filter((other) => other !== family);
  set({ fontFavs: others.length < get().fontFavs.length ? others : [family, ...others] });
}

export function fontUsed(family: string): void {
  const others = get().fontRecent.filter((other) => other !== family);
  set({ fontRecent: [family, ...others].slice(0, MOST_RECENT) });
}
