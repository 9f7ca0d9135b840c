/** The icon set: each icon is a list of lines on a grid of 24 by 24. */

import SHAPES, { FORMER_NAMES } from 'virtual:icon-shapes';

export const ICON_NAMES: readonly string[] = Object.keys(SHAPES);

/** What an icon is called: by its name, and by those that it had before, which people look for as well. */
export function iconSearchNames(name: string): readonly string[] {
  return [name, ...(FORMER_NAMES[name] ?? [])];
}

export function iconExists(name: string): boolean {
  return Object.hasOwn(SHAPES, name);
}

/** The icon's SVG path strings in drawing order; none for a name that the set lacks. */
export function iconParts(name: string): readonly string[] {
  return (iconExists(name) && SHAPES[name]) || [];
}
