/** Glass panels, with the words and the logo that lie on them. */

import { hexRgb01, luma } from '#shared/color/rgb.ts';
import type { CardCorners } from '#shared/layers/carousel.ts';
import {
  DEFAULT_GLASS,
  drawableGlass,
  type Glass,
  glassBox,
  glassHasText,
  glassTextWidth,
  glassTilted,
  logoLayout,
  type TextSize,
} from '#shared/layers/glass.ts';
import { placed } from '#shared/motion/clipTime.ts';
import { stretchOf } from '#shared/motion/keyframes.ts';
import type { Clip, Project } from '#shared/project.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import type { ClipLayer } from '../frame/frame.ts';
import { drawPersonOver } from '../frame/person.ts';
import { ONLY_PICTURE } from '../frame/picture.ts';
import { type CardDraw, card } from '../gl/card.ts';
import { type GlassDraw, glass, spotOn } from '../gl/glass.ts';
import { layOut } from '../text/layout.ts';
import type { FrameSources, LayerPainter } from './kind.ts';
import { cardImageKey } from './PictureFiles.ts';
import { wordsLayer } from './text.ts';

/** Its own picture are the words; the key is empty without any. */
type GlassLayer = ClipLayer & { logo: ClipLayer | null };

export const GLASS: LayerPainter<GlassLayer> = {
  size: (_, view, clip) => panelOf(view, clip).box,
  layer: (sources, view, clip) => {
    const { look, words, lineWidth } = panelOf(view, clip);
    const layer = words ? wordsLayer(sources, view, clip, lineWidth) : { key: '', width: 0, height: 0 };
    if (glassTilted(look)) sources.comp.addSmallerCopies(layer.key);
    return { ...layer, logo: logoPicture(sources, view, look) };
  },
  draw: (frame, clip, layer) => {
    const { comp, project, t } = frame;
    const { look, words, box } = panelOf(project, clip);
    const place = placed(project, clip, t);
    const { x, y, scale, rotation, opacity, flipH } = place;
    const wide = scale * stretchOf(place);
    const size = { width: box.width * wide, height: box.height * scale, radius: box.radius * scale };
    const lightness = words && clip.text ? luma(...hexRgb01(clip.text.color)) : 0;
    const panel: GlassDraw = { x, y, ...size, rotation, opacity, look, words: lightness };
    glass(comp, panel);

    /** Lays a flat piece on the panel, with its middle at (x, y) of what it is at scale 1. */
    const lay = ({ key, width, height }: ClipLayer, [x, y]: [x: number, y: number], more?: Partial<CardDraw>) => {
      const corner = (right: number, down: number) =>
        spotOn(comp, panel, (flipH ? -wide : wide) * (x + right * width), scale * (y + down * height));
      const corners: CardCorners = [corner(-0.5, 0.5), corner(0.5, 0.5), corner(-0.5, -0.5), corner(0.5, -0.5)];
      card(comp, { ...ONLY_PICTURE, key, corners, width, height, opacity, ...more });
    };
    const spots = logoLayout(look, project.width, project.height, words);
    if (layer?.logo && spots) lay(fitted(layer.logo, spots.side), spots.logo, { carve: look.logo?.engrave });
    if (layer?.key) lay(layer, spots?.text ?? [alignedAt(clip, box.width, words), 0]);
    drawPersonOver(frame, clip);
    return true;
  },
};

/** What a panel is made of. The words' size is that of the plain text: a panel that fits them stays as they move. */
function panelOf(view: Project, clip: Clip) {
  const { glass: own = DEFAULT_GLASS, text = DEFAULT_TEXT } = clip;
  const look = withoutIcon(drawableGlass(own, view.assets));
  const lineWidth = glassTextWidth(look, text.fontSize, view.width);
  const words: TextSize | null = glassHasText(clip) ? { ...layOut(text, lineWidth), fontSize: text.fontSize } : null;
  return { look, lineWidth, words, box: glassBox(look, view.width, view.height, words) };
}

/** Nothing draws icons yet: until then a logo that names one leaves no gap. */
function withoutIcon(look: Glass): Glass {
  return look.logo && !look.logo.asset ? { ...look, logo: null } : look;
}

/** An icon's picture belongs here too. */
function logoPicture({ footage, keep }: FrameSources, view: Project, { logo }: Glass): ClipLayer | null {
  const asset = view.assets[logo?.asset ?? ''];
  const size = asset?.kind === 'image' && !asset.missing ? footage.cardImage(asset) : null;
  if (!asset || !size) return null;
  const key = cardImageKey(asset);
  keep.add(key);
  return { key, ...size };
}

function fitted({ key, width, height }: ClipLayer, side: number): ClipLayer {
  const fit = side / Math.max(width, height);
  return { key, width: width * fit, height: height * fit };
}

/** How far from the panel's middle the words stand that are aligned to one of its sides. */
function alignedAt({ text }: Clip, panelWidth: number, words: TextSize | null): number {
  if (!words) return 0;
  const room = Math.max(0, (panelWidth - words.width) / 2 - 0.15 * words.fontSize);
  return text?.align === 'left' ? -room : text?.align === 'right' ? room : 0;
}
