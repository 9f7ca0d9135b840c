/** Adapting clips to a frame of another size: after a change of format, from the clipboard, and from the library. */

import type { Size } from '#shared/geometry.ts';
import { type Box, type Card, distancesApart } from '#shared/layers/apart.ts';
import { isCard, isInFrame, leaveAsMeant, moveDown, moveIntoFrame, reframeClip } from '#shared/layers/reframe.ts';
import { centred, stretchOf } from '#shared/motion/keyframes.ts';
import type { Clip, Project } from '#shared/project.ts';
import { hiddenTracks } from '#shared/timeline/tracks.ts';

/** The size of a clip's layer at scale 1. */
type Measure = (view: Project, clip: Clip) => Size;

/** Until the engine is loaded, layers can't be measured, and every card fits. */
let sizeOf: Measure = () => ({ width: 0, height: 0 });
/** What is seen of a layer of that size, without the room that its shadows and moves have. */
let seenOf = (size: Size, _: Clip) => size;

export function measureLayersBy(measure: Measure, seen = seenOf): void {
  sizeOf = measure;
  seenOf = seen;
}

/** The size of a clip's layer at scale 1, with the room that its shadows have. */
export function layerSizeIn(view: Project, clip: Clip): Size {
  return sizeOf(view, clip);
}

/** The size of what is seen of a clip at scale 1. */
export function seenSizeIn(view: Project, clip: Clip): Size {
  return seenOf(sizeOf(view, clip), clip);
}

/** Where a clip's words or picture are in the frame. `size` is its layer's at scale 1. */
function boxOf(clip: Clip, size: Size): Box {
  const { width, height } = seenOf(size, clip);
  const { x, y, scale } = centred(clip.transform);
  return { x, y, width: width * scale * stretchOf(clip.transform), height: height * scale };
}

/** The clips adapted to the project's frame. `from` is the frame that they were made for. */
export function clipsForFrame(view: Project, clips: readonly Clip[], from: Size): Clip[] {
  if (from.width === view.width && from.height === view.height) return [...clips];
  const before = { ...view, width: from.width, height: from.height };
  const hidden = hiddenTracks(view);
  const isSeen = ({ disabled, trackId }: Clip) => !disabled && !hidden.has(trackId);
  const cards: Card[] = [];
  const adapted = clips.map((clip) => {
    const nested = view.sequences[clip.nest?.seqId ?? ''];
    const reframed = reframeClip(clip, from, view, nested ?? view.assets[clip.assetId ?? '']);
    if (!isCard(clip)) return reframed;
    const [sizeBefore, size] = [sizeOf(before, clip), sizeOf(view, reframed)];
    const card = isInFrame(clip, sizeBefore, from) ? moveIntoFrame(reframed, size, view) : leaveAsMeant(reframed);
    // What is behind a person takes no part: captions may cover it.
    if (!clip.behind && isSeen(clip))
      cards.push({ clip: card, before: boxOf(clip, sizeBefore), now: boxOf(card, size) });
    return card;
  });
  const distances = distancesApart(cards, view);
  return adapted.map((clip) => {
    const by = distances.get(clip.id);
    return by ? moveDown(clip, by) : clip;
  });
}
