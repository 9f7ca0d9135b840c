/** Preferences in the window's local storage. Storage that can't be read or written counts as empty. */

import { type Losses, map, mapValues, number, parseJson, record, type Shape, text } from '#shared/shape.ts';
import { dataFile } from './dataFile.ts';

function readText(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

function writeText(key: string, text: string): void {
  try {
    localStorage.setItem(key, text);
  } catch {
    // A preference that can't be kept is not worth a message.
  }
}

/** One preference. It reads as undefined until it is first written, and when it can't be used. */
export type Stored<T> = { read: () => T | undefined; write: (value: T) => void };

export function storedWord<const T extends string>(key: string, ...words: readonly T[]): Stored<T> {
  return {
    read: () => words.find((word) => word === readText(key)),
    write: (word) => writeText(key, word),
  };
}

export function storedFlag(key: string): Stored<boolean> {
  const word = storedWord(key, '0', '1');
  return {
    read: () => (word.read() ? word.read() === '1' : undefined),
    write: (on) => word.write(on ? '1' : '0'),
  };
}

export function storedJson<T>(key: string, shape: Shape<T>): Stored<T> {
  return {
    read: () => {
      const kept = readText(key);
      if (kept === null) return undefined;
      const lost: Losses = new Map();
      const value = shape(parseJson(kept), lost);
      // The next change overwrites what can't be used.
      if (value === undefined || lost.size > 0) writeText(`${key}.damaged`, kept);
      return value;
    },
    write: (value) => writeText(key, JSON.stringify(value)),
  };
}

/** What the user has made, as the storage has it, by key; and how many times it was changed. */
type Work = { count: number; texts: Record<string, string> };

const COUNT = 'qirvane.workCount';
const WORK_SHAPE = record<Work>({ count: number, texts: map(text) }, {});

const countInStorage = () => Number(readText(COUNT));

/**
 * Local storage doesn't report when the disk refuses something. So the user's work is also in this file, and comes from
 * there if the storage has an older state.
 */
const work = dataFile<Work>('work', WORK_SHAPE, { count: 0, texts: {} }, ({ count, texts }) => {
  if (count <= countInStorage()) return;
  for (const key in texts) writeText(key, texts[key]!);
  writeText(COUNT, String(count));
});

/** To be awaited before any of the user's work is read. */
export const loadWork = work.load;

/** For what the user has made: it is also kept in a file. */
export function storedWork<T>(key: string, shape: Shape<T>): Stored<T> {
  const { read, write } = storedJson(key, shape);
  return {
    read,
    write: (value) => {
      write(value);
      work.change(({ count, texts }) => ({
        count: Math.max(count, countInStorage()) + 1,
        texts: { ...mapValues(texts, (text, name) => readText(name) ?? text), [key]: JSON.stringify(value) },
      }));
    },
  };
}
