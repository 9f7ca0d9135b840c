/** The LUTs that a project's grades name. The host is asked to keep a copy of every file among them. */

import type { Grade } from '#shared/color/grade.ts';
import { listClips } from '#shared/motion/clipTime.ts';
import type { Project } from '#shared/project.ts';
import { api, get, useStore } from '#window/state/store.ts';
import { lutPath } from './luts.ts';

/** Of all its sequences; of the open project unless another is given. */
export function projectLutIds(project: Project = get().project): string[] {
  const ids = new Set<string>();
  const add = (grade: Partial<Grade> | undefined) => {
    for (const node of [grade, ...(grade?.layers ?? []).map((layer) => layer.grade)]) {
      if (node?.lut) ids.add(node.lut.id);
    }
  };
  for (const { clips, grade } of [project, ...Object.values(project.sequences)]) {
    for (const { color } of listClips(clips)) if (color) add(color);
    add(grade);
  }
  return [...ids];
}

/** From now on the files that the open project uses are copied, each once, so that its look outlives them. */
export function keepLutCopies(): void {
  const copied = new Set<string>();
  useStore.subscribe(({ project }, before) => {
    if (project === before.project) return;
    for (const id of projectLutIds(project)) {
      const path = lutPath(id);
      if (path === null || copied.has(path)) continue;
      copied.add(path);
      api.cacheLut(path).catch(() => {});
    }
  });
}
