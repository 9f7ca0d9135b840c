/**
 * What the window shows of the open sequence: the selected clips, the timeline's zoom, the enlarged pane and the open
 * menu.
 */

import { isSame } from '#shared/isSame.ts';
import { type Project, projectDuration, type SequenceView } from '#shared/project.ts';
import type { MenuItem, PaneId } from '#shared/ui.ts';
import { get, set } from './core.ts';
import { CLIP_SCOPE } from './fields/color.ts';
import { DRAWING_ON_CLIPS } from './fields/drawing.ts';
import { CLIP_STATE } from './fields/index.ts';

const MIN_ZOOM = 4;

export const MAX_ZOOM = 600;

/** A sequence that is too long for the lowest zoom can still be made this narrow, in pixels, to be seen whole. */
const WHOLE = 400;

/**
 * Selects these clips. If there are any, the colour tools work on clips again, and no longer on the whole video.
 * Drawing on the clips that were selected before ends.
 */
export function select(ids: string[]): void {
  const { keySel, selection, colorScope } = get();
  set({
    ...(!isSame(ids, selection) && DRAWING_ON_CLIPS),
    ...(ids.length > 0 && colorScope === 'video' && CLIP_SCOPE),
    selection: ids,
    keySel: keySel && ids.includes(keySel.clipId) ? keySel : null,
  });
}

export function toggleSelect(id: string): void {
  const { selection } = get();
  select(selection.includes(id) ? selection.filter((other) => other !== id) : [...selection, id]);
}

/** The lowest zoom of the timeline, in pixels per second. */
export function leastZoom(project: Project): number {
  return Math.min(MIN_ZOOM, WHOLE / projectDuration(project));
}

export function setZoom(pps: number): void {
  if (Number.isFinite(pps)) set({ pps: Math.min(MAX_ZOOM, Math.max(leastZoom(get().project), pps)) });
}

export function toggleMaxPane(pane: PaneId): void {
  set({ maxPane: get().maxPane === pane ? null : pane });
}

/** Restores the playhead and zoom that the open sequence was left with. The selection and the tools on clips are reset. */
export function restoreView(view?: SequenceView): void {
  set({ ...CLIP_STATE, playhead: view?.playhead ?? 0, pps: view?.pps ?? get().pps });
}

export function openMenu(x: number, y: number, items: MenuItem[]): void {
  set({ menu: { x, y, items } });
}

export function closeMenu(): void {
  if (get().menu) set({ menu: null });
}
