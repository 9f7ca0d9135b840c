/** How tools write colours: the settings and looks that they put on a grade, and how models are told of them. */

import type { BasicKey, Grade } from '#shared/color/grade.ts';
import { LOOKS, type Look } from '#shared/color/looks.ts';
import { clamp } from '#shared/numbers.ts';
import { builtinRef, loadLut } from '#window/engine/loaded/luts.ts';
import { type Args, type Call, fail, has, orNull } from './tool.ts';

/** The lowest value of each setting; the highest is 1. */
const SETTINGS = {
  exposure: -1,
  contrast: -1,
  saturation: -1,
  vibrance: -1,
  temp: -1,
  tint: -1,
  highlights: -1,
  shadows: -1,
  whites: -1,
  blacks: -1,
  vignette: -1,
  sharpen: 0,
  grain: 0,
  fade: 0,
} satisfies Partial<Record<BasicKey, number>>;

const KEYS = Object.keys(SETTINGS) as (keyof typeof SETTINGS)[];

/** The settings that do something. */
export function settingsOf(grade: Partial<Grade> | undefined): Partial<Grade> {
  return Object.fromEntries(KEYS.flatMap((key) => (grade?.[key] ? [[key, grade[key]]] : [])));
}

/** The ready look that was asked for, null to take it off; undefined leaves what is there. */
export function lookOf(args: Args): Look | null | undefined {
  const look = orNull(args.look);
  if (typeof look !== 'string') return look === null ? null : undefined;
  return LOOKS.find(({ key }) => key === look) ?? fail(`no look ${look}; see list_looks`);
}

/** Makes a look ready, so that the first picture with it has it. */
export async function loadLook(look: Look, call: Call): Promise<void> {
  await call.wait(loadLut(builtinRef(look.key, look.ar).id));
}

export function applyGrade(grade: Grade, args: Args, look: ReturnType<typeof lookOf>): void {
  for (const key of KEYS) {
    const value = args[key];
    if (has(value)) grade[key] = clamp(value, SETTINGS[key], 1);
  }
  const { look_strength: strength } = args;
  const intensity = has(strength) ? clamp(strength, 0, 1) : undefined;
  if (look !== undefined) grade.lut = look && { ...builtinRef(look.key, look.ar), intensity: intensity ?? 1 };
  else if (grade.lut && intensity !== undefined) grade.lut.intensity = intensity;
}
