/** Keeps the LUTs of the open project at hand: in memory, as their files are now, and as copies that outlive these. */

import { projectLutIds } from '#shared/color/projectLuts.ts';
import { lutPath, pinLuts, readChangedLuts } from '#window/engine/loaded/luts.ts';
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
  addEventListener('focus', () => {
    copied.clear();
    readChangedLuts().catch(() => {});
  });
}
