/**
 * Paths into the program's own folders that were written when these lay elsewhere: in another home folder, or on another
 * computer.
 */

import { existsSync } from 'node:fs';
import { basename, join, sep } from 'node:path';
import { dataPath, shipped } from './folders.ts';

/** Where a path leads in today's `root`; null when that is no place there. */
function placeIn(root: string, path: string): string | null {
  const folder = basename(root);
  if (!path.includes(folder) || path.startsWith(root + sep)) return null;
  const steps = path.split(/[\\/]/);
  const inside = steps.slice(steps.lastIndexOf(folder) + 1);
  if (inside.length === steps.length || inside.length < 2 || inside.includes('..')) return null;
  const place = join(root, ...inside);
  // What comes from a link may not be there yet.
  return (root === dataPath() && inside[0] === 'cloud') || existsSync(place) ? place : null;
}

function currentPath(path: string): string {
  return placeIn(dataPath(), path) ?? placeIn(shipped(), path) ?? path;
}

/** Puts right all such paths in what was read from a file; false when there are none. */
export function updateMovedPaths(content: unknown): boolean {
  if (typeof content !== 'object' || content === null) return false;
  const fields = content as Record<string, unknown>;
  let found = false;
  for (const name in fields) {
    const value = fields[name];
    if (typeof value === 'string') {
      fields[name] = currentPath(value);
      found ||= fields[name] !== value;
    } else if (updateMovedPaths(value)) found = true;
  }
  return found;
}
