/** The LUTs on offer, sorted into sections, and which of them a search or a filter leaves. */

import { LOOK_CATEGORIES, LOOKS } from '#shared/color/looks.ts';
import type { LutEntry, LutGroup } from '#shared/media.ts';
import { builtinRef, fileLutId } from '#window/engine/loaded/luts.ts';
import type { Lookup } from '#window/i18n/index.ts';

export type LutItem = {
  id: string;
  name: string;
  /** Set for the user's own files, which can be deleted. */
  ownPath?: string;
};

export type LutFilter = 'all' | 'fav' | 'zaverel' | 'mine' | LutGroup['source'];

export type LutSection = {
  id: string;
  filter: LutFilter;
  title: string;
  items: LutItem[];
  startClosed?: boolean;
  folder?: string;
  removable?: boolean;
};

export function lutSections(
  lang: 'ar' | 'en',
  t: Lookup,
  userLuts: readonly LutEntry[],
  library: readonly LutGroup[],
): LutSection[] {
  const looks = LOOK_CATEGORIES.map((category): LutSection => {
    const items = LOOKS.filter(({ cat }) => cat === category.key).map((look) => builtinRef(look.key, look[lang]));
    return { id: `zaverel:${category.key}`, filter: 'zaverel', title: category[lang], items };
  });
  const own = userLuts.map(({ path, name }) => ({ id: fileLutId(path), name, ownPath: path }));
  const groups = library.map(({ id, source, title, folder, luts, removable }): LutSection => {
    const items = luts.map(({ path, name }) => ({ id: fileLutId(path), name }));
    return { id, filter: source, title, items, startClosed: source !== 'folder', folder, removable };
  });
  return [...looks, { id: 'mine', filter: 'mine', title: t('myLuts'), items: own }, ...groups];
}

export function shownSections(
  sections: readonly LutSection[],
  filter: LutFilter,
  search: string,
  favourites: LutSection,
): readonly LutSection[] {
  const needle = search.trim().toLowerCase();
  const isWanted = (name: string) => name.toLowerCase().includes(needle);
  const filtered =
    filter === 'fav' ? [favourites] : sections.filter((section) => filter === 'all' || section.filter === filter);
  if (!needle) return filtered;
  return filtered
    .map((section) =>
      isWanted(section.title) ? section : { ...section, items: section.items.filter(({ name }) => isWanted(name)) },
    )
    .filter(({ items }) => items.length > 0);
}

/** Each favourite once, in the order of the sections. */
export function favouriteSection(sections: readonly LutSection[], ids: readonly string[], title: string): LutSection {
  const marked = new Set(ids);
  const items = sections.flatMap((section) => section.items.filter(({ id }) => marked.delete(id)));
  return { id: 'fav', filter: 'fav', title, items };
}
