/**
 * The tables of the LUTs in grades, by id. That of a built-in look is baked when it is first needed, that of a file is
 * read.
 */

import { type Grade, LUT_FILE, type LutRef } from '#shared/color/grade.ts';
import { LOOKS, lookGrade } from '#shared/color/looks.ts';
import type { LutData } from '#shared/color/lut.ts';
import { mediaUrl } from '#shared/mediaUrl.ts';
import { api, timeOfFile } from '#window/state/api.ts';
import { createLoader } from './createLoader.ts';
import { makeLutInWorker } from './makeLutInWorker.ts';

const BUILTIN = 'builtin:';

/** The number of tables that stay in memory. Pinned ones always stay. */
const CAPACITY = 72;

let pinnedIds: ReadonlySet<string> = new Set();

export function fileLutId(path: string): string {
  return LUT_FILE + path;
}

/** Returns the path of a LUT's file; null for a built-in look. */
export function lutPath(id: string): string | null {
  return id.startsWith(LUT_FILE) ? id.slice(LUT_FILE.length) : null;
}

export function builtinRef(key: string, name: string): LutRef {
  return { id: BUILTIN + key, name, intensity: 1, first: false };
}

async function loadLutTable(id: string): Promise<LutData | null> {
  const path = lutPath(id);
  const table = await (path === null ? bakeLook(id) : readFileOrCopy(path));
  if (table) makeRoom();
  return table;
}

/** The tables are ordered by their last use, the latest at the end. */
const luts = createLoader(loadLutTable);
export const { load: loadLut, onChange: onLutsChanged } = luts;

/** For drawing: returns null while the table is loading. */
export function getLut(id: string): LutData | null {
  const table = luts.get(id);
  if (table) {
    luts.values.delete(id);
    luts.values.set(id, table);
  }
  return table;
}

/** Releases the tables that weren't used for the longest time, so that there is room for one more. */
function makeRoom(): void {
  const there = [...luts.values.keys()].filter((id) => luts.values.get(id));
  const tooMany = Math.max(0, there.length + 1 - CAPACITY);
  for (const id of there.filter((id) => !pinnedIds.has(id)).slice(0, tooMany)) luts.values.delete(id);
}

async function bakeLook(id: string): Promise<LutData | null> {
  const look = LOOKS.find(({ key }) => id === BUILTIN + key);
  return look ? makeLutInWorker({ grade: lookGrade(look), lut: null, size: undefined }) : null;
}

/** If the file is missing, reads the copy that the host made of it earlier. */
async function readFileOrCopy(path: string): Promise<LutData | null> {
  const table = await readFile(path);
  if (table) return table;
  const copy = await api.cachedLut(path).catch(() => null);
  return copy === null ? null : readFile(copy);
}

/** The paths of files that exist, but aren't LUTs. */
const notLuts = new Set<string>();

/** The modification time that each file had when it was read, by path. */
const savedAt = new Map<string, number>();

async function readFile(path: string): Promise<LutData | null> {
  notLuts.delete(path);
  try {
    savedAt.set(path, await timeOfFile(path));
    const answer = await fetch(mediaUrl(path));
    if (!answer.ok) return null;
    const table = await makeLutInWorker({ file: await answer.arrayBuffer(), name: path });
    if (!table) notLuts.add(path);
    return table;
  } catch {
    return null;
  }
}

/** Bakes a grade's own correction into one table, with its LUT. */
export async function bakeGrade(grade: Grade, size?: number): Promise<LutData> {
  const table = await makeLutInWorker({ grade, lut: grade.lut ? await loadLut(grade.lut.id) : null, size });
  if (!table) throw new Error('There are no graphics to make the LUT with');
  return table;
}

/** Keeps these LUTs in memory. They replace the ones that were pinned before. */
export function pinLuts(ids: Iterable<string>): void {
  pinnedIds = new Set(ids);
}

/** Whether the last try to load the LUT failed. */
export function lutFailed(id: string): boolean {
  return luts.values.get(id) === null;
}

/** Whether that failed because its file exists, but isn't a LUT. */
export function isNoLut(id: string): boolean {
  return notLuts.has(lutPath(id) ?? '');
}

export function forgetLut(id: string): void {
  luts.values.delete(id);
  luts.changed();
}

/** Reads the files again that were changed or have come back. Until they are read, their old tables stay. */
export async function readChangedLuts(): Promise<void> {
  for (const id of [...luts.values.keys()]) {
    const path = lutPath(id);
    const time = path === null ? 0 : await timeOfFile(path);
    if (path === null || time === 0 || time === savedAt.get(path)) continue;
    const table = await readFile(path);
    if (!table) continue;
    luts.values.set(id, table);
    luts.changed();
  }
}

export function retryFailedLuts(): void {
  for (const [id, table] of luts.values) if (!table) luts.values.delete(id);
  luts.changed();
}
