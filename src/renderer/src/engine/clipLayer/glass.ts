/** Draws glass panels, with the words and the logo on them. `gl/passes/glass.ts` draws the glass itself. */

import { hexRgb01, luma } from '#shared/color/rgb.ts';
import { shorterSide } from '#shared/geometry.ts';
import type { CardCorners } from '#shared/layers/carousel.ts';
import {
  DEFAULT_GLASS,
  drawableGlass,
  type Glass,
  type GlassLogo,
  glassBox,
  glassHasText,
  glassTextWidth,
  glassTilted,
  logoLayout,
  type TextSize,
} from '#shared/layers/glass.ts';
import { DEFAULT_ICON } from '#shared/layers/icon.ts';
import { placed } from '#shared/motion/clipTime.ts';
import { stretchOf } from '#shared/motion/keyframes.ts';
import type { Clip, Project } from '#shared/project.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import type { ClipLayer } from '../frame/frame.ts';
import { drawPersonOver } from '../frame/person.ts';
import { ONLY_PICTURE } from '../frame/picture.ts';
import { type CardDraw, card } from '../gl/passes/card.ts';
import { type GlassDraw, glass, pointOnPanel } from '../gl/passes/glass.ts';
import { ICON_FILL, IconCanvas, iconSize } from '../icons/IconCanvas.ts';
import { iconExists } from '../icons/shapes.ts';
import { layOutText } from '../text/layout.ts';
import { canvasLayer, canvasOf } from './canvas.ts';
import { detailOf } from './detail.ts';
import type { FrameSources, LayerPainter } from './kind.ts';
import { cardImageKey } from './PictureFiles.ts';
import { wordsLayer } from './text.ts';

/** The layer's own picture are the words. Its key is empty when there are none. */
type GlassLayer = ClipLayer & { logo: Logo | null };
/** `crop` cuts off the empty margin of an icon. */
type Logo = ClipLayer & Pick<CardDraw, 'crop'>;

export const GLASS_PAINTER: LayerPainter<GlassLayer> = {
  size: (_, view, clip) => panelOf(view, clip).box,
  layer: (sources, view, clip) => {
    const { look, words, lineWidth } = panelOf(view, clip);
    const layer = words ? wordsLayer(sources, view, clip, lineWidth) : { key: '', width: 0, height: 0 };
    if (glassTilted(look)) sources.comp.addMipmaps(layer.key);
    return { ...layer, logo: logoPicture(sources, view, clip, look) };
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

    /** Draws a picture on the panel. (x, y) is its centre, in pixels of the panel at scale 1. */
    const lay = ({ key, width, height }: ClipLayer, [x, y]: [x: number, y: number], more?: Partial<CardDraw>) => {
      const corner = (right: number, down: number) =>
        pointOnPanel(comp, panel, (flipH ? -wide : wide) * (x + right * width), scale * (y + down * height));
      const corners: CardCorners = [corner(-0.5, 0.5), corner(0.5, 0.5), corner(-0.5, -0.5), corner(0.5, -0.5)];
      card(comp, { ...ONLY_PICTURE, key, corners, width, height, opacity, ...more });
    };
    const spots = logoLayout(look, project.width, project.height, words);
    if (layer?.logo && spots) {
      lay(fitLogo(layer.logo, spots.side), spots.logo, { crop: layer.logo.crop, carve: look.logo?.engrave });
    }
    if (layer?.key) lay(layer, spots?.text ?? [textOffset(clip, box.width, words), 0]);
    drawPersonOver(frame, clip);
    return true;
  },
};

/**
 * Returns the parts of a panel. The size of the words is that of the resting text, so that animated words don't resize
 * it.
 */
function panelOf(view: Project, clip: Clip) {
  const { glass: own = DEFAULT_GLASS, text = DEFAULT_TEXT } = clip;
  const look = withoutUnknownIcon(drawableGlass(own, view.assets));
  const lineWidth = glassTextWidth(look, text.fontSize, view.width);
  const words: TextSize | null = glassHasText(clip)
    ? { ...layOutText(text, lineWidth), fontSize: text.fontSize }
    : null;
  return { look, lineWidth, words, box: glassBox(look, view.width, view.height, words) };
}

/** Removes a logo whose icon doesn't exist, so that it leaves no gap. */
function withoutUnknownIcon(look: Glass): Glass {
  const { logo } = look;
  return logo && !logo.asset && !iconExists(logo.icon ?? '') ? { ...look, logo: null } : look;
}

function logoPicture(sources: FrameSources, view: Project, clip: Clip, { logo }: Glass): Logo | null {
  if (logo && !logo.asset) return logoIcon(sources, view, clip, logo);
  const { footage, keep } = sources;
  const asset = view.assets[logo?.asset ?? ''];
  const size = asset?.kind === 'image' && !asset.missing ? footage.cardImage(asset) : null;
  if (!asset || !size) return null;
  const key = cardImageKey(asset);
  keep.add(key);
  return { key, ...size, crop: [1, 1] };
}

function logoIcon(sources: FrameSources, view: Project, clip: Clip, { icon, color }: GlassLogo): Logo {
  const { comp, cache, t } = sources;
  const side = shorterSide(view);
  const own = { id: `${clip.id}:logo` };
  const picture = canvasOf(cache, own, IconCanvas);
  const look = { ...DEFAULT_ICON, name: icon ?? '', color, useAccent: false, stroke: 2, motion: 'none' } as const;
  // A logo can be twice as large as an icon clip.
  const detail = 2 * detailOf(comp, view, clip, t, iconSize(2 * side));
  const layer = canvasLayer(sources, own, picture, picture.render(look, 0, side, detail));
  comp.addMipmaps(layer.key);
  return { ...layer, crop: [ICON_FILL, ICON_FILL] };
}

function fitLogo({ key, width, height }: ClipLayer, side: number): ClipLayer {
  const fit = side / Math.max(width, height);
  return { key, width: width * fit, height: height * fit };
}

/** Returns how far from the centre of the panel left- or right-aligned words stand. */
function textOffset({ text }: Clip, panelWidth: number, words: TextSize | null): number {
  if (!words) return 0;
  const room = Math.max(0, (panelWidth - words.width) / 2 - 0.15 * words.fontSize);
  return text?.align === 'left' ? -room : text?.align === 'right' ? room : 0;
}
