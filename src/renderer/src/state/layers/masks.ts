/** The masks of clips: adding, changing and keying them, and which one has its handles on the viewer. */

import { nanoid } from 'nanoid';
import {
  canMask,
  keyedMask,
  MASK_KEY_PROPS,
  type Mask,
  type MaskKeyProp,
  type MaskKind,
  newMask,
  pathMask,
} from '#shared/layers/mask.ts';
import { keyIndexAt, upsertKey } from '#shared/motion/keyframes.ts';
import { listOf, maskPath, putList } from '#shared/motion/keyPaths.ts';
import type { Clip, Project } from '#shared/project.ts';
import { get, set } from '../core.ts';
import { editWhole } from '../timeline/clips.ts';
import { keyAtPlayhead, playheadKeyTime, seenTime } from '../timeline/propValues.ts';

/** Width over height of the picture that a clip shows. */
export function pictureAspect({ width, height, assets }: Project, clip: Clip): number {
  const asset = clip.kind === 'video' || clip.kind === 'image' ? assets[clip.assetId ?? ''] : undefined;
  return asset?.width && asset.height ? asset.width / asset.height : width / height;
}

/** Shows the handles of a mask on the viewer, or of none. */
export function editMask(clipId: string | null, maskId: string | null): void {
  set({
    maskEdit: clipId && maskId ? { clipId, maskId } : null,
    maskDraw: null,
    ...(clipId && { colorLayerId: null, playing: false }),
  });
}

/** Begins drawing a mask by hand on a clip, or ends it. */
export function setMaskDraw(clipId: string | null): void {
  set({ maskDraw: clipId, ...(clipId && { maskEdit: null, playing: false }) });
}

function putMask(clipId: string, mask: Mask): string {
  editWhole(clipId, (clip) => {
    clip.masks = [...(clip.masks ?? []), mask];
  });
  editMask(clipId, mask.id);
  return mask.id;
}

/** Adds a ready shape in the middle of the picture, with its handles; null where there can't be one. */
export function addMask(clipId: string, kind: MaskKind): string | null {
  const { project } = get();
  const clip = project.clips[clipId];
  if (!clip || !canMask(clip) || kind === 'path') return null;
  return putMask(clipId, newMask(nanoid(8), kind, pictureAspect(project, clip)));
}

/** The same for an outline drawn by hand, in shares of the picture from its top left. */
export function addPathMask(clipId: string, outline: [x: number, y: number][]): string | null {
  const clip = get().project.clips[clipId];
  const mask = clip && canMask(clip) ? pathMask(nanoid(8), outline) : null;
  return mask && putMask(clipId, mask);
}

function changeMask(clipId: string, maskId: string, change: (clip: Clip, mask: Mask) => void, history = true): void {
  editWhole(
    clipId,
    (clip) => {
      const mask = clip.masks?.find(({ id }) => id === maskId);
      if (mask) change(clip, mask);
    },
    history,
  );
}

/** Changes a mask; what has keyframes gets one at the playhead. */
export function updateMask(clipId: string, maskId: string, patch: Partial<Mask>, history = true): void {
  changeMask(
    clipId,
    maskId,
    (clip, mask) => {
      const rest = { ...patch };
      for (const prop of MASK_KEY_PROPS) {
        const value = patch[prop];
        if (value !== undefined && keyAtPlayhead(clip, maskPath(maskId, prop), value)) delete rest[prop];
      }
      Object.assign(mask, rest);
    },
    history,
  );
}

/**
 * The diamond button of one or several properties: removes their keyframes at the playhead; if there are none, adds one
 * to each.
 */
export function toggleMaskKey(clipId: string, maskId: string, props: readonly MaskKeyProp[]): void {
  const { project, playhead } = get();
  changeMask(clipId, maskId, (clip, mask) => {
    const shown = keyedMask(clip, mask, seenTime(clip, playhead));
    const s = playheadKeyTime(clip);
    const keyed = props.map((prop) => {
      const path = maskPath(maskId, prop);
      const list = listOf(clip, path) ?? [];
      return { prop, path, list, at: keyIndexAt(list, s, project.fps) };
    });
    const isHere = keyed.some(({ at }) => at >= 0);
    for (const { prop, path, list, at } of keyed) {
      if (!isHere) putList(clip, path, upsertKey(list, s, shown[prop], project.fps));
      else if (at >= 0) {
        putList(clip, path, list.toSpliced(at, 1));
        if (list.length === 1) mask[prop] = shown[prop];
      }
    }
  });
}

/** Removes a mask. If it had the handles, the last mask that is left gets them. */
export function removeMask(clipId: string, maskId: string): void {
  editWhole(clipId, (clip) => {
    const left = clip.masks?.filter(({ id }) => id !== maskId);
    if (left?.length) clip.masks = left;
    else delete clip.masks;
  });
  const { maskEdit, project } = get();
  if (maskEdit?.clipId === clipId && maskEdit.maskId === maskId)
    editMask(clipId, project.clips[clipId]?.masks?.at(-1)?.id ?? null);
}
