/** Adapting clips to a frame of another size: after a change of format, from the clipboard, and from the library. */

import type { Size } from '#shared/geometry.ts';
import { type Box, type Card, distancesApart } from '#shared/layers/apart.ts';
import {
  comesHome,
  isCard,
  isInFrame,
  leaveAsMeant,
  moveDown,
  moveIntoFrame,
  reframeClip,
  withHome,
} from '#shared/layers/reframe.ts';
import { centred, stretchOf } from '#shared/motion/keyframes.ts';
import type { Clip, Project } from '#shared/project.ts';
import { hiddenTracks } from '#shared/timeline/tracks.ts';

/** The size of a clip's layer at scale 1. */
type Measure = (view: Project, clip: Clip) => Size;

/** What is seen of a layer at scale 1; `x` leads there from the layer's middle. */
export type Seen = Size & { x?: number };

/** Until the engine is loaded, layers can't be measured, and every card fits. */
let sizeOf: Measure = () => ({ width: 0, height: 0 });
let seenOf: (view: Project, clip: Clip) => Seen = sizeOf;

export function measureLayersBy(measure: Measure, seen: typeof seenOf = measure): void {
  sizeOf = measure;
  seenOf = seen;
}

/** The size of a clip's layer at scale 1, with the room that its shadows have. */
export function layerSizeIn(view: Project, clip: Clip): Size {
  return sizeOf(view, clip);
}

/** How much room something takes on both sides of its layer's middle. */
function roomOf({ x = 0, width, height }: Seen): Size {
  return { width: width + 2 * Math.abs(x), height };
}

/** The size of what is seen of a clip at scale 1. */
export function seenSizeIn(view: Project, clip: Clip): Size {
  return roomOf(seenOf(view, clip));
}

/** Where a clip's words or picture are in the frame. */
function boxOf({ transform }: Clip, { x: aside = 0, width, height }: Seen): Box {
  const { x, y, scale } = centred(transform);
  const across = scale * stretchOf(transform);
  return { x: x + across * aside, y, width: across * width, height: scale * height };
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
    const [seenBefore, seen] = [seenOf(before, clip), seenOf(view, reframed)];
    const isWhole = isInFrame(clip, roomOf(seenBefore), from);
    const placed = isWhole ? moveIntoFrame(reframed, roomOf(seen), view) : leaveAsMeant(reframed);
    const stays = comesHome(clip, from, view);
    const card = stays ? reframed : withHome(placed, clip, from);
    // What is behind a person takes no part: captions may cover it.
    if (!clip.behind && isSeen(clip))
      cards.push({ clip: card, stays, before: boxOf(clip, seenBefore), now: boxOf(card, seen) });
    return card;
  });
  const distances = distancesApart(cards, view);
  return adapted.map((clip) => {
    const by = distances.get(clip.id);
    return by ? moveDown(clip, by) : clip;
  });
}
