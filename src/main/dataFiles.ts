/** Small named files in which the window keeps what isn't part of a project: its clip library, brands, looks. */

import { readFile } from 'node:fs/promises';
import { basename } from 'node:path';
import { dataPath } from './folders.ts';
import { writeWhole } from './wholeFile.ts';

function dataFile(name: string): string {
  return dataPath('data', `${basename(name).replace(/[^A-Za-z0-9-]/g, '')}.json`);
}

export function readData(name: string): Promise<string | null> {
  return readFile(dataFile(name), 'utf8').catch(() => null);
}

export function writeData(name: string, text: string): Promise<void> {
  return writeWhole(dataFile(name), text);
}
