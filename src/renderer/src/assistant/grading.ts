/**
 * Colours for the assistant's tools: naming a target, and putting the settings and the ready look that a model asks for
 * on a grade.
 */

import { COLOR_SETTINGS } from '#shared/assistant/rows/clips.ts';
import { type Grade, type LutRef, WHOLE_VIDEO } from '#shared/color/grade.ts';
import { LOOKS, type Look } from '#shared/color/looks.ts';
import { builtinRef, loadLut } from '#window/engine/loaded/luts.ts';
import { canGradeId } from '#window/state/store.ts';
import { type Args, asText, type Call, clipOf, entry, fail, has, noneAsNull, project } from './tool.ts';

const VIDEO = 'video';

/** The id of a clip or of the whole video, as the colour actions take it. */
export function targetOf(value: unknown): string {
  if (value === VIDEO || value === WHOLE_VIDEO) return WHOLE_VIDEO;
  const clip =
    entry(project().clips, value) ??
    fail(`no clip with id ${asText(value)} (use a clip id, or "video" for the whole video)`);
  return canGradeId(clip.id) ? clip.id : fail('only video, picture and adjustment clips take colour nodes');
}

export function targetName(target: string): string {
  return target === WHOLE_VIDEO ? VIDEO : target;
}

/** A target in a line for the person. */
export function targetLabel(target: string): string {
  return target === WHOLE_VIDEO ? 'the whole video' : clipOf(target).name || target;
}

const SETTINGS = Object.keys(COLOR_SETTINGS) as (keyof typeof COLOR_SETTINGS)[];

/** The settings of a grade that aren't 0. */
export function settingsOf(grade: Partial<Grade> = {}): [name: string, value: number][] {
  return SETTINGS.flatMap((name) => (grade[name] ? [[name, grade[name]]] : []));
}

/** A ready look as a grade stores it. */
export function lutRefOf({ key, ar }: Look): LutRef {
  return builtinRef(key, ar);
}

/** The ready look that was asked for, null to take it off; undefined leaves what is there. */
export function askedLook(args: Args): Look | null | undefined {
  const look = noneAsNull(args.look);
  if (typeof look !== 'string') return look === null ? null : undefined;
  return LOOKS.find(({ key }) => key === look) ?? fail(`no look ${look}; see list_looks`);
}

/** Loads the look that was asked for, so that the first picture shows it. */
export async function loadLook(args: Args, call: Call): Promise<void> {
  const look = LOOKS.find(({ key }) => key === args.look);
  if (look) await call.wait(loadLut(lutRefOf(look).id));
}

export function applySettings(grade: Grade, args: Args): void {
  for (const name of SETTINGS) {
    const value = args[name];
    if (has(value)) grade[name] = value;
  }
}

export function applyLook(grade: Grade, args: Args): void {
  const look = askedLook(args);
  const strength = has(args.look_strength) ? args.look_strength : undefined;
  if (look !== undefined) grade.lut = look && { ...lutRefOf(look), intensity: strength ?? 1 };
  else if (grade.lut && strength !== undefined) grade.lut.intensity = strength;
}

/** Puts settings and a look on a grade. Ask `askedLook` before: an unknown one fails here. */
export function applyGrade(grade: Grade, args: Args): void {
  applySettings(grade, args);
  applyLook(grade, args);
}
