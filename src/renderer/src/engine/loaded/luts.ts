/** The LUTs that grades name, by id: a ready look's table is baked when it is first needed, a file's is read. */

import type { Grade, LutRef } from '#shared/color/grade.ts';
import { LOOKS, lookGrade } from '#shared/color/looks.ts';
import type { LutData } from '#shared/color/lut.ts';
import { mediaUrl } from '#shared/mediaUrl.ts';
import { api, timeOfFile } from '#window/state/api.ts';
import { createLoader } from './createLoader.ts';
import { makeLutInWorker } from './makeLutInWorker.ts';

const BUILTIN = 'builtin:';
const FILE = 'file:';

/** How many tables stay in memory, besides those that are pinned. */
const CAPACITY = 72;

let pinnedIds: ReadonlySet<string> = new Set();

export function fileLutId(path: string): string {
  return FILE + path;
}

/** The file of a LUT that comes from one. */
export function lutPath(id: string): string | null {
  return id.startsWith(FILE) ? id.slice(FILE.length) : null;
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

/** The one used last is at the end. */
const luts = createLoader(loadLutTable);
export const { load: loadLut, onChange: onLutsChanged } = luts;

/** For drawing: null while the table isn't there. */
export function getLut(id: string): LutData | null {
  const table = luts.get(id);
  if (table) {
    luts.values.delete(id);
    luts.values.set(id, table);
  }
  return table;
}

/** For one more table. */
function makeRoom(): void {
  const there = [...luts.values.keys()].filter((id) => luts.values.get(id));
  const tooMany = Math.max(0, there.length + 1 - CAPACITY);
  for (const id of there.filter((id) => !pinnedIds.has(id)).slice(0, tooMany)) luts.values.delete(id);
}

async function bakeLook(id: string): Promise<LutData | null> {
  const look = LOOKS.find(({ key }) => id === BUILTIN + key);
  return look ? makeLutInWorker({ grade: lookGrade(look), lut: null, size: undefined }) : null;
}

/** A file that is gone is read from the copy that the host made while it was there. */
async function readFileOrCopy(path: string): Promise<LutData | null> {
  const table = await readFile(path);
  if (table) return table;
  const copy = await api.cachedLut(path).catch(() => null);
  return copy === null ? null : readFile(copy);
}

/** The paths of files that are there, but hold no LUT. */
const notLuts = new Set<string>();

/** When each file had been written last, as it was read. */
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

/** One table that does what the grade's own correction does, its LUT included. */
export async function bakeGrade(grade: Grade, size?: number): Promise<LutData> {
  const table = await makeLutInWorker({ grade, lut: grade.lut ? await loadLut(grade.lut.id) : null, size });
  if (!table) throw new Error('There are no graphics to make the LUT with');
  return table;
}

/** Keeps these LUTs in memory, however many others are used. */
export function pinLuts(ids: Iterable<string>): void {
  pinnedIds = new Set(ids);
}

/** Whether the LUT could not be had when it was last asked for. */
export function lutFailed(id: string): boolean {
  return luts.values.get(id) === null;
}

/** Whether it failed because its file, which is there, is no LUT. */
export function isNoLut(id: string): boolean {
  return notLuts.has(lutPath(id) ?? '');
}

export function forgetLut(id: string): void {
  luts.values.delete(id);
  luts.changed();
}

/** Reads files that were saved anew since, or are back. Until then their former tables stay. */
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
