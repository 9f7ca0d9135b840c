/** The icon set: each icon is a list of lines on a grid of 24 by 24. */

import SHAPES, { FORMER_NAMES } from 'virtual:icon-shapes';

export const ICON_NAMES: readonly string[] = Object.keys(SHAPES);

/** Returns the names by which an icon is found: its own, and its former ones. */
export function iconSearchNames(name: string): readonly string[] {
  return [name, ...(FORMER_NAMES[name] ?? [])];
}

export function iconExists(name: string): boolean {
  return Object.hasOwn(SHAPES, name);
}

/** Returns the icon's SVG path strings in drawing order. Returns an empty list if there is no such icon. */
export function iconParts(name: string): readonly string[] {
  return (iconExists(name) && SHAPES[name]) || [];
}
