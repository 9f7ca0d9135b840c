/** The LUTs that grades name, by id: a ready look's table is baked when it is first needed, a file's is read. */

import type { Grade, LutRef } from '#shared/color/grade.ts';
import { LOOKS, lookGrade } from '#shared/color/looks.ts';
import type { LutData } from '#shared/color/lut.ts';
import { mediaUrl } from '#shared/mediaUrl.ts';
import { api } from '#window/state/api.ts';
import { makeLut } from './makeLut.ts';

const BUILTIN = 'builtin:';
const FILE = 'file:';

/** How many tables stay in memory, besides those that are pinned. */
const CAPACITY = 72;

/** The one used last is at the end. */
const tables = new Map<string, LutData>();
const loads = new Map<string, Promise<LutData | null>>();
const failed = new Set<string>();
const listeners = new Set<() => void>();
let pinned: ReadonlySet<string> = new Set();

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

/** For drawing: a table that isn't there yet is sent for, and its coming told to `onLutsChanged`. */
export function getLut(id: string): LutData | null {
  const table = tables.get(id);
  if (!table) {
    if (!failed.has(id)) loadLut(id);
    return null;
  }
  tables.delete(id);
  tables.set(id, table);
  return table;
}

/** Answers null for a LUT that can't be had. */
export function loadLut(id: string): Promise<LutData | null> {
  const table = tables.get(id);
  if (table) return Promise.resolve(table);
  const running = loads.get(id);
  if (running) return running;

  const path = lutPath(id);
  const load = (path === null ? bakeLook(id) : readFileOrCopy(path)).then((made) => {
    loads.delete(id);
    return settle(id, made);
  });
  loads.set(id, load);
  return load;
}

function settle(id: string, table: LutData | null): LutData | null {
  if (!table) {
    failed.add(id);
    notify();
    return null;
  }
  failed.delete(id);
  tables.set(id, table);
  makeRoom(id);
  notify();
  return table;
}

function makeRoom(newest: string): void {
  if (tables.size <= CAPACITY) return;
  for (const id of tables.keys()) {
    if (tables.size <= CAPACITY) return;
    if (id !== newest && !pinned.has(id)) tables.delete(id);
  }
}

async function bakeLook(id: string): Promise<LutData | null> {
  const look = LOOKS.find(({ key }) => id === BUILTIN + key);
  return look ? makeLut({ grade: lookGrade(look), lut: null, size: undefined }) : null;
}

/** A file that is gone is read from the copy that the host made while it was there. */
async function readFileOrCopy(path: string): Promise<LutData | null> {
  const table = await readFile(path);
  if (table) return table;
  const copy = await api.cachedLut(path).catch(() => null);
  return copy === null ? null : readFile(copy);
}

async function readFile(path: string): Promise<LutData | null> {
  try {
    const answer = await fetch(mediaUrl(path));
    return answer.ok ? await makeLut({ file: await answer.arrayBuffer(), name: path }) : null;
  } catch {
    return null;
  }
}

/** One table that does what the grade's own correction does, its LUT included. */
export async function bakeGrade(grade: Grade, size?: number): Promise<LutData> {
  const table = await makeLut({ grade, lut: grade.lut ? await loadLut(grade.lut.id) : null, size });
  if (!table) throw new Error('There are no graphics to make the LUT with');
  return table;
}

/** Keeps these LUTs in memory, however many others are used. */
export function pinLuts(ids: Iterable<string>): void {
  pinned = new Set(ids);
}

/** Whether the LUT could not be had when it was last asked for. */
export function lutFailed(id: string): boolean {
  return failed.has(id);
}

export function forgetLut(id: string): void {
  tables.delete(id);
  failed.delete(id);
  notify();
}

export function retryFailedLuts(): void {
  failed.clear();
  notify();
}

/** Calls back whenever a LUT has come or gone, couldn't be had, or may be had again; answers how to end that. */
export function onLutsChanged(changed: () => void): () => void {
  listeners.add(changed);
  return () => {
    listeners.delete(changed);
  };
}

function notify(): void {
  for (const changed of listeners) changed();
}
