/** The brush that corrects a picture's cut-out by hand. */

import type { EditorState } from '../core.ts';
import { get, set } from '../core.ts';
import { editWhole } from '../timeline/clips.ts';

type CutBrush = NonNullable<EditorState['cutBrush']>;

const NEW_BRUSH = { mode: 'add', size: 0.06, soft: 0.4 } as const;

/** Starts or changes the brush; null ends it. */
export function setCutBrush(patch: Partial<CutBrush> | null): void {
  if (!patch) {
    set({ cutBrush: null });
    return;
  }
  const { cutBrush } = get();
  const clipId = patch.clipId ?? cutBrush?.clipId;
  if (clipId === undefined) return;
  const brush = { ...NEW_BRUSH, ...cutBrush, ...patch, clipId };
  set({ cutBrush: brush, playing: false, pickingObject: null, pickingChroma: false });
}

/** Begins a stroke at a place in shares of the clip's picture. */
export function beginCutStroke(id: string, x: number, y: number): void {
  const { cutBrush } = get();
  if (cutBrush?.clipId !== id) return;
  const { mode, size, soft } = cutBrush;
  editWhole(id, (clip) => {
    if (clip.cutout) clip.cutFix = [...(clip.cutFix ?? []), { mode, size, soft, points: [[x, y]] }];
  });
}

/** Continues the last stroke, in the same undo step. */
export function extendCutStroke(id: string, x: number, y: number): void {
  editWhole(id, ({ cutFix }) => cutFix?.at(-1)?.points.push([x, y]), false);
}

export function clearCutFix(id: string): void {
  editWhole(id, (clip) => {
    delete clip.cutFix;
  });
}
