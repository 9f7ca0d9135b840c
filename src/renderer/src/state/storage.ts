/** Preferences in the window's local storage. Storage that can't be read or written counts as empty. */

export { isRecord } from '#shared/shape.ts';

export function readText(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

export function writeText(key: string, text: string): void {
  try {
    localStorage.setItem(key, text);
  } catch {
    // A preference that can't be kept is not worth a message.
  }
}

export function readJson(key: string): unknown {
  const text = readText(key);
  if (text === null) return null;
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

export function writeJson(key: string, value: unknown): void {
  writeText(key, JSON.stringify(value));
}

/** A stored list, with only the entries of the right form. */
export function readList<T>(key: string, accepts: (entry: unknown) => entry is T): T[] {
  const list = readJson(key);
  return Array.isArray(list) ? list.filter(accepts) : [];
}

export function isText(value: unknown): value is string {
  return typeof value === 'string';
}
