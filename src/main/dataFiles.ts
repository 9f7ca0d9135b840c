/** Small named files in which the window keeps what isn't part of a project: its clip library, brands, looks. */

import { readFile } from 'node:fs/promises';
import { basename } from 'node:path';
import { dataPath } from './folders.ts';
import { codeOf, inOrder, writeWhole } from './wholeFile.ts';

/** Folders before the name don't count. */
function dataFile(name: string): string {
  const last = basename(name);
  if (!/^[A-Za-z0-9-]+$/.test(last)) throw new Error(`“${name}” can’t be a data file’s name`);
  return dataPath('data', `${last}.json`);
}

/** The file's text; null only when there is no such file. */
export async function readData(name: string): Promise<string | null> {
  try {
    return await readFile(dataFile(name), 'utf8');
  } catch (error) {
    if (codeOf(error) === 'ENOENT') return null;
    throw error;
  }
}

/** What is to be written as soon as an earlier text of the same file is. */
const waiting = new Map<string, { text: string; written: Promise<void> }>();

/** Of several texts that wait, only the newest is written, and how that ends holds for all of them. */
export async function writeData(name: string, text: string): Promise<void> {
  const path = dataFile(name);
  const turn = waiting.get(path);
  if (turn) {
    turn.text = text;
    return turn.written;
  }
  const written = inOrder(`text of ${path}`, () => {
    const newest = waiting.get(path)?.text ?? text;
    waiting.delete(path);
    return writeWhole(path, newest);
  });
  waiting.set(path, { text, written });
  return written;
}
