/** Draws split screens. Each cell is drawn as a flat card. */

import { hexRgb01 } from '#shared/color/rgb.ts';
import { shorterSide } from '#shared/geometry.ts';
import { cardSizes } from '#shared/layers/cards.ts';
import type { CardCorners } from '#shared/layers/carousel.ts';
import { shows } from '#shared/layers/kind.ts';
import { type CellBox, cellBoxes, cellFit, shownCells } from '#shared/layers/split.ts';
import { placed } from '#shared/motion/clipTime.ts';
import { clamp } from '#shared/numbers.ts';
import { drawPersonOver } from '../frame/person.ts';
import { type CardDraw, card } from '../gl/passes/card.ts';
import { type CardLayer, cardLayer, layerToFrame } from './cards.ts';
import type { LayerPainter } from './kind.ts';

/** The colour of an empty cell. */
const EMPTY = hexRgb01('#1c1f24');

function cornersOf({ x, y, w, h }: CellBox): CardCorners {
  const [left, right, top, bottom] = [x - w / 2, x + w / 2, y - h / 2, y + h / 2];
  return [
    [left, bottom, 1],
    [right, bottom, 1],
    [left, top, 1],
    [right, top, 1],
  ];
}

export const SPLIT_PAINTER: LayerPainter<CardLayer> = {
  size: (_, { width, height }) => ({ width, height }),
  layer: cardLayer,
  draw(frame, clip, layer) {
    if (!shows(clip, 'split')) return false;
    const { comp, project, t } = frame;
    const { split } = clip;
    const place = placed(project, clip, t);
    const onFrame = layerToFrame(place);
    const frameColor = hexRgb01(split.borderColor);
    const cells = shownCells(split);
    const sizes = cardSizes(clip, project.assets);
    const shadowSize = 0.05 * shorterSide(project);

    const cardOn = (box: CellBox, more: Partial<CardDraw>): CardDraw => ({
      key: '',
      corners: cornersOf(box).map(onFrame) as CardCorners,
      width: box.w,
      height: box.h,
      radius: 0,
      frame: 0,
      frameColor,
      crop: [1, 1],
      shade: 1,
      opacity: place.opacity,
      ...more,
    });
    const radiusOf = ({ w, h }: CellBox) => (Math.min(w, h) / 2) * clamp(split.corner, 0, 1);
    const boxes = cellBoxes(split, project.width, project.height);

    // All shadows are drawn before the first cell, so that none falls on a neighbour.
    for (const box of split.shadow > 0 ? boxes : []) {
      const { x, y, w, h } = box;
      const under = { x, y: y + 0.3 * shadowSize, w: w + 2 * shadowSize, h: h + 2 * shadowSize };
      const radius = radiusOf(box) + 0.5 * shadowSize;
      const opacity = 0.8 * Math.min(1, split.shadow) * place.opacity;
      card(comp, cardOn(under, { radius, opacity, flat: [0, 0, 0], soft: shadowSize }));
    }
    for (const [i, box] of boxes.entries()) {
      const { w, h } = box;
      const look = { radius: radiusOf(box), frame: 0.04 * Math.min(w, h) * clamp(split.border, 0, 1) };
      const key = layer?.items[i];
      const [cell, size] = [cells[i], sizes[i]];
      if (key && cell && size) {
        const { crop, shift } = cellFit(cell, size.width, size.height, w, h);
        card(comp, cardOn(box, { ...look, key, crop, shift: [shift[0], -shift[1]] }));
      } else card(comp, cardOn(box, { ...look, flat: EMPTY }));
    }
    drawPersonOver(frame, clip);
    return true;
  },
};
