/** The tools that take the presses on the picture from the clips. One of them is in use at a time, or none. */

import type { ComponentType } from 'react';
import { isFootage } from '#shared/layers/kind.ts';
import type { Clip } from '#shared/project.ts';
import { cancelSurface } from '#window/jobs/surface.ts';
import {
  colorOf,
  colorTargetId,
  type EditorState,
  editMask,
  get,
  lockingBox,
  set,
  setCutBrush,
  setDrawMode,
  setMaskDraw,
} from '#window/state/store.ts';
import { CarouselTurn } from '../carousel/CarouselTurn.tsx';
import { BoxDrawing } from './shapes/BoxDrawing.tsx';
import { ClipMaskOverlay } from './shapes/ClipMaskOverlay.tsx';
import { ChromaPick, KeyPick } from './shapes/ColorPicks.tsx';
import { CutPainting, ObjectPick } from './shapes/CutPainting.tsx';
import { DrawByHand } from './shapes/DrawByHand.tsx';
import { MaskDrawing } from './shapes/MaskDrawing.tsx';
import { MaskOverlay } from './shapes/MaskOverlay.tsx';
import { SurfaceCorners } from './shapes/SurfaceCorners.tsx';
import { type OverlayProps, onlyPicked } from './viewed.ts';

type Tool = {
  /** `clip` is the one picked clip. */
  inUse: (state: EditorState, clip: Clip | undefined) => boolean;
  Overlay: ComponentType<OverlayProps>;
  /** What Escape does; without it, Escape goes on to what is picked. */
  leave?: () => void;
};

function editsNode(state: EditorState): boolean {
  const { colorLayerId, project } = state;
  if (colorLayerId === null) return false;
  const target = colorTargetId(state);
  return !!target && !!colorOf(target, project)?.layers?.some(({ id }) => id === colorLayerId);
}

/** The first that is in use has the presses. */
const TOOLS: readonly Tool[] = [
  {
    inUse: ({ drawMode }, clip) => !!clip?.drawing && clip.id === drawMode,
    Overlay: DrawByHand,
    leave: () => setDrawMode(null),
  },
  {
    inUse: ({ cutBrush }, clip) => !!clip?.cutout && clip.id === cutBrush?.clipId,
    Overlay: CutPainting,
    leave: () => setCutBrush(null),
  },
  {
    inUse: (state, clip) =>
      !!clip && isFootage(clip) && (state.pickingObject === 'layer' ? editsNode(state) : !!state.pickingObject),
    Overlay: ObjectPick,
    leave: () => set({ pickingObject: null }),
  },
  {
    inUse: ({ surfaceEdit }, clip) => surfaceEdit !== null && surfaceEdit.clipId === clip?.id,
    Overlay: SurfaceCorners,
    leave: cancelSurface,
  },
  {
    inUse: ({ drawingBox }, clip) => !!clip && (drawingBox === clip.id || drawingBox === lockingBox(clip.id)),
    Overlay: BoxDrawing,
    leave: () => set({ drawingBox: null }),
  },
  {
    inUse: ({ carTurn }, clip) => !!clip?.carousel && carTurn === clip.id,
    Overlay: CarouselTurn,
    leave: () => set({ carTurn: null }),
  },
  {
    inUse: ({ pickingChroma }, clip) => pickingChroma && !!clip && isFootage(clip),
    Overlay: ChromaPick,
    leave: () => set({ pickingChroma: false }),
  },
  {
    inUse: (state) => state.pickingKey && editsNode(state),
    Overlay: KeyPick,
    leave: () => set({ pickingKey: false }),
  },
  { inUse: editsNode, Overlay: MaskOverlay },
  { inUse: ({ maskDraw }, clip) => maskDraw === clip?.id, Overlay: MaskDrawing, leave: () => setMaskDraw(null) },
  {
    inUse: ({ maskEdit }, clip) =>
      !!clip?.masks?.some(({ id }) => clip.id === maskEdit?.clipId && id === maskEdit.maskId),
    Overlay: ClipMaskOverlay,
    leave: () => editMask(null, null),
  },
];

export function toolInUse(state: EditorState): Tool | undefined {
  const clip = state.project.clips[onlyPicked(state)];
  return TOOLS.find(({ inUse }) => inUse(state, clip));
}

/** Puts down the tool in use; false when that isn't for Escape to do. */
export function leaveTool(): boolean {
  const leave = toolInUse(get())?.leave;
  leave?.();
  return !!leave;
}
