/**
 * Changing a clip's records: what it is as an icon, a glass panel, a split screen … A setting with keyframes gets one
 * at the playhead. Written to the record itself, the value would be hidden under its keyframes.
 */

import { EXTRA_GROUPS, GROUP_FIELD } from '#shared/motion/extraProps.ts';
import type { Clip } from '#shared/project.ts';
import { editWhole } from './clips.ts';
import { keyedPatch } from './propValues.ts';

type RecordOf<F extends keyof Clip> =
  NonNullable<Clip[F]> extends readonly unknown[] ? never : NonNullable<Clip[F]> extends object ? F : never;
type RecordField = { [F in keyof Clip]-?: RecordOf<F> }[keyof Clip];
type Patch<F extends RecordField> = Partial<NonNullable<Clip[F]>>;

/** Changes a record of a clip that is being edited, if it has one. */
export function changeRecord<F extends RecordField>(clip: Clip, field: F, patch: Patch<F>): void {
  const record = clip[field];
  const group = EXTRA_GROUPS.find((one) => GROUP_FIELD[one] === field);
  if (record) Object.assign(record, group ? keyedPatch(clip, group, patch) : patch);
}

/** Changes a record of a layer, in all parts that cuts have left of it. */
export function editRecord<F extends RecordField>(id: string, field: F, patch: Patch<F>, history = true): void {
  editWhole(id, (clip) => changeRecord(clip, field, patch), history);
}
