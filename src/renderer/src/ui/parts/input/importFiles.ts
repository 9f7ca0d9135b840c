/** Files dropped from outside the window. */

import { api, get, importPaths, set } from '#window/state/store.ts';

/** Imports them; those that are no files on this computer count as not taken. */
export function importFiles(files: File[]): Promise<string[]> {
  const ids = importPaths(files.map(api.pathForFile).filter(Boolean));
  const pathless = files.filter((file) => !api.pathForFile(file));
  if (pathless.length) set({ notTaken: [...get().notTaken, ...pathless.map((file) => file.name)] });
  return ids;
}
