/** Paths into the data folder that were written when it lay elsewhere: in another home folder, or on another computer. */

import { existsSync } from 'node:fs';
import { basename, sep } from 'node:path';
import { dataPath } from './folders.ts';

/** Where a path leads in today's data folder; itself when that is no place there. */
function today(path: string): string {
  const folder = basename(dataPath());
  if (!path.includes(folder) || path.startsWith(dataPath() + sep)) return path;
  const steps = path.split(/[\\/]/);
  const inside = steps.slice(steps.lastIndexOf(folder) + 1);
  if (inside.length === steps.length || inside.length < 2 || inside.includes('..')) return path;
  const place = dataPath(...inside);
  // What comes from a link may not be there yet.
  return inside[0] === 'cloud' || existsSync(place) ? place : path;
}

/** Puts right all such paths in what was read from a file; false when there are none. */
export function findInToday(content: unknown): boolean {
  if (typeof content !== 'object' || content === null) return false;
  const fields = content as Record<string, unknown>;
  let found = false;
  for (const name in fields) {
    const value = fields[name];
    if (typeof value === 'string') {
      fields[name] = today(value);
      found ||= fields[name] !== value;
    } else if (findInToday(value)) found = true;
  }
  return found;
}
