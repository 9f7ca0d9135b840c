/** Uploads the pictures and videos on the cards of carousels and in the cells of split screens. */

import { cardAssets, cardVideoKey, playingClip } from '#shared/layers/cards.ts';
import type { CardCorner } from '#shared/layers/carousel.ts';
import { stretchOf } from '#shared/motion/keyframes.ts';
import type { Clip, Project, Transform } from '#shared/project.ts';
import type { ClipLayer } from '../frame/frame.ts';
import type { FrameSources } from './kind.ts';
import { cardImageKey } from './PictureFiles.ts';

export type CardLayer = ClipLayer & {
  /** The texture key of each card's picture. Null for an empty cell, and while the picture is loading. */
  items: (string | null)[];
};

export function cardLayer({ comp, footage, keep, t }: FrameSources, view: Project, clip: Clip): CardLayer {
  const items = cardAssets(clip, view.assets).map((asset, card) => {
    if (!asset || asset.missing || asset.kind === 'audio') return null;
    const isPicture = asset.kind === 'image';
    const key = isPicture ? cardImageKey(asset) : cardVideoKey(clip.id, card);
    const shown = isPicture
      ? footage.cardImage(asset)
      : footage.video(playingClip({ clip, asset, card }, t), asset, t, []);
    if (!shown) return null;
    keep.add(key);
    comp.addMipmaps(key);
    return key;
  });
  return { key: clip.id, width: view.width, height: view.height, items };
}

/** Returns a function that converts a point of a layer, in pixels from its centre, to a point of the frame. */
export function layerToFrame(place: Transform): (corner: CardCorner) => CardCorner {
  const turn = (place.rotation * Math.PI) / 180;
  const [sin, cos] = [Math.sin(turn) * place.scale, Math.cos(turn) * place.scale];
  const wide = stretchOf(place) * (place.flipH ? -1 : 1);
  return ([x, y, w]) => [place.x + x * wide * cos - y * sin, place.y + x * wide * sin + y * cos, w];
}
