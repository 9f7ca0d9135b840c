/** A look on its way from the LUT library to a colour node. */

import type { LutRef } from '#shared/color/grade.ts';
import { isRecord, parseJson } from '#shared/shape.ts';

/** The drag's data is a `LutRef` as JSON. */
export const LOOK_MIME = 'application/x-qirvane-look';

/**
 * Returns the dropped look at full strength, or null for data that isn't a look: any program can start a drag of this
 * type.
 */
export function droppedLook(data: Pick<DataTransfer, 'getData'>): LutRef | null {
  const look = parseJson(data.getData(LOOK_MIME));
  if (!isRecord(look)) return null;
  const { id, name } = look;
  if (typeof id !== 'string' || !/^(builtin|file):./.test(id) || typeof name !== 'string') return null;
  return { id, name, intensity: 1, first: false };
}
