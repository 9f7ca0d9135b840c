/** Comparing records by what they hold. */

import { isRecord } from './shape.ts';

/** Whether two values hold the same. What they share is not looked into. */
export function isSame(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (Array.isArray(a) && Array.isArray(b))
    return a.length === b.length && a.every((value, at) => isSame(value, b[at]));
  if (!isRecord(a) || !isRecord(b)) return false;
  for (const key in a) if (!(key in b && isSame(a[key], b[key]))) return false;
  return Object.keys(a).length === Object.keys(b).length;
}
