/**
 * Cutting a clip out by a subject, and limiting a colour node to one. `jobs/tracking/mattes.ts` gets the mattes made.
 */

import { isFootage } from '#shared/layers/kind.ts';
import { type Cutout, type MatteKind, type MatteUse, newMatte } from '#shared/tracking/mattes.ts';
import { updateColorLayer } from '../color/grade.ts';
import { set } from '../core.ts';
import { editWhole } from '../timeline/clips.ts';
import { changeRecord } from '../timeline/editRecord.ts';

const PICTURE_MATTES: readonly MatteKind[] = ['flat', 'auto'];

/** A matte of another kind, with the same edge. */
export function otherMatte(matte: MatteUse | null | undefined, kind: MatteKind, point?: MatteUse['point']): MatteUse {
  const { shrink = 0, feather = 0 } = matte ?? {};
  return { ...newMatte(kind, point), shrink, feather };
}

/** Removes the background of a video or picture; null brings it back. */
export function setCutout(id: string, kind: MatteKind | null, point?: MatteUse['point']): void {
  editWhole(id, (clip) => {
    if (!isFootage(clip) || (clip.kind === 'video' && kind && PICTURE_MATTES.includes(kind))) return;
    if (kind) clip.cutout = otherMatte(clip.cutout, kind, point);
    else if (clip.cutout) clip.cutout = null;
  });
  set({ pickingObject: null });
}

/** Changes a cut-out. Sliders call it while they move, so it makes no undo step unless asked. */
export function updateCutout(id: string, patch: Partial<Cutout>, history = false): void {
  editWhole(id, (clip) => changeRecord(clip, 'cutout', patch), history);
}

type LayerMatte = {
  point?: MatteUse['point'];
  /** Whether the node works on everything but the subject; without it, that stays. */
  invert?: boolean;
};

/** Limits a colour node to a subject; null removes the limit. `targetId` is a clip's, or the whole video's. */
export function setLayerMatte(
  targetId: string,
  layerId: string,
  kind: MatteKind | null,
  { point, invert }: LayerMatte = {},
): void {
  updateColorLayer(targetId, layerId, ({ mask }) => {
    mask.matte = kind && otherMatte(mask.matte, kind, point);
    if (invert !== undefined) mask.invert = invert;
  });
  set({ pickingObject: null });
}
