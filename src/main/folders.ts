/**
 * The program's folders. They are set once at the start (setup.ts), so that media jobs can also run without Electron.
 */

import { join } from 'node:path';

type Folders = {
  /** The user's data folder. */
  data: string;
  /** What ships beside the program. */
  resources: string;
};

let folders: Folders | null = null;

export function setFolders(next: Folders): void {
  folders = next;
}

function knownFolders(): Folders {
  if (!folders) throw new Error('The program’s folders are not set yet');
  return folders;
}

export function dataPath(...parts: string[]): string {
  return join(knownFolders().data, ...parts);
}

export function shipped(...parts: string[]): string {
  return join(knownFolders().resources, ...parts);
}
