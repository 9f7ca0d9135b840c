/** Small named files in which the window keeps what isn't part of a project: its clip library, brands, looks. */

import { readFile } from 'node:fs/promises';
import { basename } from 'node:path';
import { parseJson } from '#shared/shape.ts';
import { dataPath } from './folders.ts';
import { updateMovedPaths } from './movedPaths.ts';
import { errorCode, inOrder, type UnsavedFile, writeWhole } from './wholeFile.ts';

/** The path of a data file. Folders in the name are ignored. */
function dataFile(name: string): string {
  const last = basename(name);
  if (!/^[A-Za-z0-9-]+$/.test(last)) throw new Error(`“${name}” can’t be a data file’s name`);
  return dataPath('data', `${last}.json`);
}

/** The texts that the disk has refused, by path. */
const refusedTexts = new Map<string, string>();

/** Returns the file's newest text, even if the disk hasn't taken it yet; null only when there is no such file. */
export async function readData(name: string): Promise<string | null> {
  const path = dataFile(name);
  try {
    return refusedTexts.get(path) ?? withPathsOfToday(await readFile(path, 'utf8'));
  } catch (error) {
    if (errorCode(error) === 'ENOENT') return null;
    throw error;
  }
}

/** A damaged text is returned as it is: the window decides what to do with it. */
function withPathsOfToday(text: string): string {
  const content = parseJson(text);
  return updateMovedPaths(content) ? JSON.stringify(content) : text;
}

/** Texts that wait for an earlier write of the same file, by path. */
const waitingTexts = new Map<string, { text: string; written: Promise<void> }>();

/** Writes a text. Of several that wait, only the newest is written, and its result is returned for all. */
export async function writeData(name: string, text: string): Promise<void> {
  return write(dataFile(name), text);
}

async function write(path: string, text: string): Promise<void> {
  const turn = waitingTexts.get(path);
  if (turn) {
    turn.text = text;
    return turn.written;
  }
  const written = inOrder(`text of ${path}`, async () => {
    const newest = waitingTexts.get(path)?.text ?? text;
    waitingTexts.delete(path);
    refusedTexts.set(path, newest);
    await writeWhole(path, newest);
    refusedTexts.delete(path);
  });
  waitingTexts.set(path, { text, written });
  return written;
}

export function unsavedData(): UnsavedFile[] {
  return Array.from(refusedTexts, ([path, content]) => ({
    path,
    content,
    save: () => waitingTexts.get(path)?.written ?? write(path, content),
  }));
}
