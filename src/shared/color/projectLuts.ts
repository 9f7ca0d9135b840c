/** The LUTs that a project's grades name. */

import { listClips } from '../motion/clipTime.ts';
import type { Project } from '../project.ts';
import type { Grade } from './grade.ts';

/** Of all its sequences. */
export function projectLutIds(project: Project): string[] {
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
