/** Draws carousels: their cards from the farthest to the nearest, each with its glow behind it. */

import { hexRgb01 } from '#shared/color/rgb.ts';
import { cardSizes } from '#shared/layers/cards.ts';
import {
  type CardCorners,
  type CarouselCard,
  carouselCards,
  carouselExtent,
  carouselTime,
} from '#shared/layers/carousel.ts';
import { shows } from '#shared/layers/kind.ts';
import { wholeOf } from '#shared/layers/whole.ts';
import { placed } from '#shared/motion/clipTime.ts';
import { clamp } from '#shared/numbers.ts';
import { drawPersonOver } from '../frame/person.ts';
import { type CardDraw, card } from '../gl/passes/card.ts';
import { type CardLayer, cardLayer, layerToFrame } from './cards.ts';
import type { LayerPainter } from './kind.ts';

/** The mipmap level of a card's picture that is drawn as its glow. */
const GLOW_BLUR = 6;

export const CAROUSEL_PAINTER: LayerPainter<CardLayer> = {
  size: (_, view, clip) =>
    shows(clip, 'carousel')
      ? carouselExtent(clip.carousel, cardSizes(clip, view.assets), view.width, view.height)
      : view,
  layer: cardLayer,
  draw(frame, clip, layer) {
    if (!shows(clip, 'carousel') || !layer) return false;
    const { comp, project, t } = frame;
    const { carousel } = clip;
    const place = placed(project, clip, t);
    const onFrame = layerToFrame(place);
    const screen = (corners: CardCorners) => corners.map(onFrame) as CardCorners;
    const frameColor = hexRgb01(carousel.borderColor);
    const glow = clamp(carousel.glow ?? 0, 0, 1);
    const glowColor = carousel.glowColor ? hexRgb01(carousel.glowColor) : null;

    const drawCard = ({ index, corners, width, height, crop, shade, opacity, mirror, halo }: CarouselCard) => {
      const key = layer.items[index];
      if (!key) return;
      const side = Math.min(width, height);
      const radius = (side / 2) * clamp(carousel.corner, 0, 1);
      const own: CardDraw = {
        key,
        corners: screen(corners),
        width,
        height,
        radius,
        frame: 0.06 * side * clamp(carousel.border, 0, 1),
        frameColor,
        crop,
        shade: mirror ? 0.85 * shade : shade,
        opacity: opacity * place.opacity,
        mirror: mirror && 0.2 + 0.5 * clamp(carousel.reflect ?? 0, 0, 1),
      };
      if (halo) {
        card(comp, {
          ...own,
          corners: screen(halo.corners),
          width: halo.width,
          height: halo.height,
          radius: radius + halo.spread,
          frame: 0,
          shade: Math.min(1.6, shade * (1.1 + 0.5 * glow)),
          opacity: own.opacity * (0.35 + 0.5 * glow),
          flat: glowColor,
          soft: halo.spread,
          blur: glowColor ? 0 : GLOW_BLUR,
        });
      }
      card(comp, own);
    };

    const cards = carouselCards(
      carousel,
      cardSizes(clip, project.assets),
      carouselTime(wholeOf(project, clip), t),
      project.width,
      project.height,
    );
    const behind = carousel.around ? cards.filter(({ far }) => far) : cards;
    for (const one of behind) drawCard(one);
    drawPersonOver(frame, clip);
    for (const one of cards) if (!behind.includes(one)) drawCard(one);
    return true;
  },
};
