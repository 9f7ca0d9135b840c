/** The tools that take the presses on the picture from the clips. One of them is in use at a time, or none. */

import type { ComponentType } from 'react';
import { isFootage } from '#shared/layers/kind.ts';
import type { Clip } from '#shared/project.ts';
import { cancelSurface } from '#window/jobs/tracking/surface.ts';
import {
  colorOf,
  colorTargetId,
  type EditorState,
  editMask,
  get,
  lockingBox,
  pickedClip,
  removeMask,
  set,
  setCutBrush,
  setDrawMode,
  setMaskDraw,
} from '#window/state/store.ts';
import { lazyPart } from '../parts/panels/lazyPart.tsx';
import type { OverlayProps } from './clipOnScreen.ts';

/**
 * The id of the one picked clip. It is empty when several are picked, or when the whole video's colours are worked on.
 */
export function onlyPickedId(state: EditorState): string {
  return (state.colorScope === 'clip' && pickedClip(state)?.id) || '';
}

type Tool = {
  /** `clip` is the one picked clip. */
  inUse: (state: EditorState, clip: Clip | undefined) => boolean;
  Overlay: ComponentType<OverlayProps>;
  /** What Escape does; without it, Escape goes on to what is picked. */
  leave?: () => void;
  /** What Delete does after a press for it; without it, nothing. */
  remove?: () => void;
};

function editsNode(state: EditorState): boolean {
  const { colorLayerId, project } = state;
  if (colorLayerId === null) return false;
  const target = colorTargetId(state);
  return !!target && !!colorOf(target, project)?.layers?.some(({ id }) => id === colorLayerId);
}

/** The first one in use gets the presses. */
const TOOLS: readonly Tool[] = [
  {
    inUse: ({ drawMode }, clip) => !!clip?.drawing && clip.id === drawMode,
    Overlay: lazyPart((parts) => parts.DrawByHand),
    leave: () => setDrawMode(null),
  },
  {
    inUse: ({ cutBrush }, clip) => !!clip?.cutout && clip.id === cutBrush?.clipId,
    Overlay: lazyPart((parts) => parts.CutPainting),
    leave: () => setCutBrush(null),
  },
  {
    inUse: (state, clip) =>
      !!clip && isFootage(clip) && (state.pickingObject === 'layer' ? editsNode(state) : !!state.pickingObject),
    Overlay: lazyPart((parts) => parts.ObjectPick),
    leave: () => set({ pickingObject: null }),
  },
  {
    inUse: ({ surfaceEdit }, clip) => surfaceEdit !== null && surfaceEdit.clipId === clip?.id,
    Overlay: lazyPart((parts) => parts.SurfaceCorners),
    leave: cancelSurface,
  },
  {
    inUse: ({ drawingBox }, clip) => !!clip && (drawingBox === clip.id || drawingBox === lockingBox(clip.id)),
    Overlay: lazyPart((parts) => parts.BoxDrawing),
    leave: () => set({ drawingBox: null }),
  },
  {
    inUse: ({ carTurn }, clip) => !!clip?.carousel && carTurn === clip.id,
    Overlay: lazyPart((parts) => parts.CarouselTurn),
    leave: () => set({ carTurn: null }),
  },
  {
    inUse: ({ pickingChroma }, clip) => pickingChroma && !!clip && isFootage(clip),
    Overlay: lazyPart((parts) => parts.ChromaPick),
    leave: () => set({ pickingChroma: false }),
  },
  {
    inUse: (state) => state.pickingKey && editsNode(state),
    Overlay: lazyPart((parts) => parts.KeyPick),
    leave: () => set({ pickingKey: false }),
  },
  { inUse: editsNode, Overlay: lazyPart((parts) => parts.MaskOverlay) },
  {
    inUse: ({ maskDraw }, clip) => maskDraw === clip?.id,
    Overlay: lazyPart((parts) => parts.MaskDrawing),
    leave: () => setMaskDraw(null),
  },
  {
    inUse: ({ maskEdit }, clip) =>
      !!clip?.masks?.some(({ id }) => clip.id === maskEdit?.clipId && id === maskEdit.maskId),
    Overlay: lazyPart((parts) => parts.ClipMaskOverlay),
    leave: () => editMask(null, null),
    remove: () => {
      const { maskEdit } = get();
      if (maskEdit) removeMask(maskEdit.clipId, maskEdit.maskId);
    },
  },
];

export function toolInUse(state: EditorState): Tool | undefined {
  const clip = state.project.clips[onlyPickedId(state)];
  return TOOLS.find(({ inUse }) => inUse(state, clip));
}

/** Leaves the tool in use, as Escape does; returns false when there is none that Escape leaves. */
export function leaveTool(): boolean {
  const leave = toolInUse(get())?.leave;
  leave?.();
  return !!leave;
}
