/**
 * The LUTs to choose from: the user's own, the library on this computer, the favourites, and the one under the pointer.
 */

import type { LutRef } from '#shared/color/grade.ts';
import type { LutEntry } from '#shared/media.ts';
import { api } from '../api.ts';
import { get, set } from '../core.ts';

/** Count the requests to the host: only the answer to the latest one is used. */
let lists = 0;
let scans = 0;

export async function refreshLuts(): Promise<void> {
  const turn = ++lists;
  const userLuts = await api.listLuts();
  if (turn === lists) set({ userLuts });
}

export async function scanLutLibrary(): Promise<void> {
  const turn = ++scans;
  set({ lutScanning: true });
  try {
    const lutLibrary = await api.lutLibrary();
    if (turn === scans) set({ lutLibrary });
  } finally {
    if (turn === scans) set({ lutScanning: false });
  }
}

export async function addLutFolder(): Promise<void> {
  if (await api.addLutFolder()) await scanLutLibrary();
}

export async function removeLutFolder(folder: string): Promise<void> {
  await api.removeLutFolder(folder);
  await scanLutLibrary();
}

export function toggleLutFav(id: string): void {
  const { lutFavs } = get();
  set({ lutFavs: lutFavs.includes(id) ? lutFavs.filter((other) => other !== id) : [...lutFavs, id] });
}

/** Shows a LUT in the viewer without putting it on anything. */
export function setHoverLut(lut: LutRef | null): void {
  if (get().hoverLut?.id !== lut?.id) set({ hoverLut: lut });
}

/**
 * Lets the user choose LUT files, and returns their copies among the user's own. `onRefused` receives the names of
 * files that are no LUTs.
 */
export async function importLutFiles(onRefused?: (names: string[]) => void): Promise<LutEntry[]> {
  const chosen = await api.importLuts();
  const added = chosen.filter(({ refused }) => !refused);
  if (added.length < chosen.length) onRefused?.(chosen.flatMap(({ refused, name }) => (refused ? name : [])));
  if (added.length > 0) await refreshLuts();
  return added;
}
