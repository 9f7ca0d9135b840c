/** Adapting clips to a frame of another size: after a change of format, from the clipboard, and from the library. */

import type { Size } from '#shared/geometry.ts';
import { isCardInFrame, moveIntoFrame, reframeClip } from '#shared/layers/reframe.ts';
import type { Clip, Project } from '#shared/project.ts';

/** The size of a clip's layer at scale 1. */
type Measure = (view: Project, clip: Clip) => Size;

/** Until the engine is loaded, layers can't be measured, and every card fits. */
let sizeOf: Measure = () => ({ width: 0, height: 0 });

export function measureLayersBy(measure: Measure): void {
  sizeOf = measure;
}

/** The size of a clip's layer at scale 1, with the room that its shadows have. */
export function layerSizeIn(view: Project, clip: Clip): Size {
  return sizeOf(view, clip);
}

/** The clips adapted to the project's frame. `from` is the frame that they were made for. */
export function clipsForFrame(view: Project, clips: readonly Clip[], from: Size): Clip[] {
  if (from.width === view.width && from.height === view.height) return [...clips];
  const before = { ...view, width: from.width, height: from.height };
  return clips.map((clip) => {
    const nested = view.sequences[clip.nest?.seqId ?? ''];
    const brought = reframeClip(clip, from, view, nested ?? view.assets[clip.assetId ?? '']);
    // A card that the user has put half outside stays so.
    return isCardInFrame(clip, sizeOf(before, clip), from)
      ? moveIntoFrame(brought, sizeOf(view, brought), view)
      : brought;
  });
}
