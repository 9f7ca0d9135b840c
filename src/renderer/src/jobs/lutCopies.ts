/** Keeps the LUTs of the open project at hand: in memory, and as copies that outlive the user's files. */

import { projectLutIds } from '#shared/color/projectLuts.ts';
import { lutPath, pinLuts } from '#window/engine/loaded/luts.ts';
import { api, useStore } from '#window/state/store.ts';

export function keepLutCopies(): void {
  const copied = new Set<string>();
  useStore.subscribe(({ project }, before) => {
    if (project === before.project) return;
    const ids = projectLutIds(project);
    pinLuts(ids);
    for (const id of ids) {
      const path = lutPath(id);
      if (path === null || copied.has(path)) continue;
      copied.add(path);
      api.cacheLut(path).catch(() => {});
    }
  });
}
