/** The correction of a clip's first node as a .cube file, with its LUT in it. */

import { defaultGrade, type Grade } from '#shared/color/grade.ts';
import { serializeCube } from '#shared/color/lutFiles.ts';
import { seenAt } from '#shared/motion/clipTime.ts';
import type { Clip } from '#shared/project.ts';
import { bakeGrade } from '#window/engine/loaded/luts.ts';
import { api, get, refreshLuts, seenTime } from '#window/state/store.ts';

/** Points along a side of the table. */
const SIZE = 33;

/** The name that a look is kept under. */
export function lookName({ kind, name }: Pick<Clip, 'kind' | 'name'>, { lut }: Pick<Grade, 'lut'>): string {
  if (lut?.name) return `${lut.name} +`;
  return kind === 'adjust' ? 'My look' : name.replace(/\.[^.]*$/, '');
}

/** The clip's grade, with keyframed values as they are at the playhead. */
function gradeNow(clip: Clip): Grade {
  return seenAt(clip, seenTime(clip, get().playhead)).color ?? defaultGrade();
}

async function cubeOf(grade: Grade, title: string): Promise<string> {
  return serializeCube(await bakeGrade(grade, SIZE), title);
}

/** Adds it to the user's own LUTs. */
export async function saveLook(clip: Clip): Promise<boolean> {
  const grade = gradeNow(clip);
  await api.saveLut(lookName(clip, grade), await cubeOf(grade, clip.name));
  await refreshLuts();
  return true;
}

/** Saves it as a file that the user chooses; false when they cancel. */
export async function exportLook(clip: Clip): Promise<boolean> {
  const grade = gradeNow(clip);
  return (await api.exportLut(grade.lut?.name || 'Qirvane look', await cubeOf(grade, clip.name))) !== null;
}
