/** Which files are LUTs, and which of them are the program's own. */

import { basename, dirname, extname, resolve } from 'node:path';
import { LUT_EXTENSIONS } from '#shared/color/lutFiles.ts';
import type { LutEntry } from '#shared/media.ts';
import { dataPath } from '../folders.ts';

export function isLut(path: string): boolean {
  const extension = extname(path).slice(1).toLowerCase();
  return LUT_EXTENSIONS.some((known) => known === extension);
}

export function lutEntry(path: string): LutEntry {
  return { path, name: basename(path, extname(path)) };
}

export function ownLutFolder(): string {
  return dataPath('luts');
}

export function isOwnLut(path: string): boolean {
  return dirname(resolve(path)) === resolve(ownLutFolder());
}
