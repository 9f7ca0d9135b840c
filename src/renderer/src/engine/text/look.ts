/** Paints letters with the look of a text style: glow, shadows, outlines and fill. */

import { isRtl } from '#shared/text/letters.ts';
import type { TextStyle } from '#shared/text/style.ts';
import { strokeAround } from './outline.ts';
import {
  detailOfBlur,
  expandArea,
  inkOf,
  type Lettering,
  paintBlurred,
  paintTogether,
  pixelsPerUnit,
} from './paintTogether.ts';

/** The colour of letters that show nothing but their outline. */
export const HOLLOW = 'rgba(0,0,0,0)';
/** The glow's two passes, as shares of its size. */
const GLOW_PASSES = [1, 0.4];

/** Returns the pixels that the look needs on each side, in addition to the text's margins. */
export function lookPad(style: TextStyle): { x: number; y: number } {
  const { fontSize, glow, outline2, drop, bgColor, box } = style;
  const glowing = (glow?.size ?? 0) * fontSize * 1.3;
  const outline = (outline2?.width ?? 0) * fontSize;
  const across = Math.abs(drop?.x ?? 0) * fontSize;
  const down = Math.abs(drop?.y ?? 0) * fontSize;
  const boxed = bgColor && (box === 'frame' || box === 'side' || box === 'slant') ? 0.25 * fontSize : 0;
  return {
    x: Math.ceil(Math.max(glowing, outline + across, boxed)),
    y: Math.ceil(Math.max(glowing, outline + down)),
  };
}

/** Paints one piece of text; `y` is the middle of its line. Font, alignment and direction are the context's. */
export function paintPiece(
  context: CanvasRenderingContext2D,
  style: TextStyle,
  text: string,
  x: number,
  y: number,
): void {
  paintLook(context, style, {
    y,
    ink: () => inkOf(context, text, x, y),
    paint: (target, how) => target[how](text, x, y),
  });
}

/** Paints letters with their whole look. If the style has a soft shadow, `shade` sets it. */
export function paintLook(
  context: CanvasRenderingContext2D,
  style: TextStyle,
  lettering: Lettering,
  shade = castShadow,
): void {
  const paint = (layer: CanvasRenderingContext2D) => paintLayers(layer, style, lettering, shade);
  if (context.globalAlpha === 1) paint(context);
  else paintTogether(context, expandArea(lettering.ink(), lookReach(style)), paint);
}

function paintLayers(
  context: CanvasRenderingContext2D,
  style: TextStyle,
  lettering: Lettering,
  shade: typeof castShadow,
): void {
  const { fontSize, strokeWidth, glow, outline2, drop, fill2 } = style;
  const letters = lettering.paint;
  const hollow = style.color === HOLLOW && strokeWidth > 0;
  const outerWidth = strokeWidth + (outline2?.width ?? 0) * fontSize;
  /** Strokes the letters, `width` pixels beyond their edges. */
  const stroke = (width: number) => {
    context.lineWidth = 2 * width;
    if (hollow && isRtl(style.content)) strokeAround(context, lettering, width);
    else letters(context, 'strokeText');
  };
  context.lineJoin = 'round';

  if (glow && glow.size > 0) {
    const area = expandArea(lettering.ink(), lookReach(style));
    const shine = (layer: CanvasRenderingContext2D) => {
      layer.fillStyle = glow.color;
      layer.strokeStyle = glow.color;
      layer.lineWidth = 2 * strokeWidth;
      if (!hollow) letters(layer, 'fillText');
      if (strokeWidth > 0) letters(layer, 'strokeText');
    };
    const blurs = GLOW_PASSES.map((pass) => 0.5 * fontSize * glow.size * pass);
    const paintPasses = (layer: CanvasRenderingContext2D) => {
      for (const blur of blurs) paintBlurred(layer, area, blur, shine);
    };
    paintTogether(context, area, paintPasses, { detail: detailOfBlur(context, Math.min(...blurs)) });
    if (!hollow) shine(context);
  }

  if (drop) {
    context.save();
    context.translate(drop.x * fontSize, drop.y * fontSize);
    context.fillStyle = drop.color;
    context.strokeStyle = drop.color;
    context.lineWidth = 2 * outerWidth;
    if (outerWidth > 0) letters(context, 'strokeText');
    letters(context, 'fillText');
    context.restore();
  }

  // Only the outermost layer casts the soft shadow.
  if (style.shadow) shade(context, fontSize);
  if (outline2 && outline2.width > 0) {
    context.strokeStyle = outline2.color;
    stroke(outerWidth);
    clearShadow(context);
  }
  if (strokeWidth > 0) {
    context.strokeStyle = style.strokeColor;
    stroke(strokeWidth);
    clearShadow(context);
  }
  context.fillStyle = style.color;
  if (fill2) {
    const gradient = context.createLinearGradient(0, lettering.y - 0.45 * fontSize, 0, lettering.y + 0.45 * fontSize);
    gradient.addColorStop(0, style.color);
    gradient.addColorStop(1, fill2);
    context.fillStyle = gradient;
  }
  if (lettering.fill) lettering.fill(context);
  else letters(context, 'fillText');
  clearShadow(context);
}

/** Sets the soft shadow for letters of this size. */
export function castShadow(context: CanvasRenderingContext2D, fontSize: number): void {
  setShadow(context, fontSize, { color: 'rgba(0,0,0,0.55)', blur: 0.12, down: 0.04 });
}

/** Sets a thin dark edge instead, so that white letters are readable on a white background. */
export function castEdge(context: CanvasRenderingContext2D, fontSize: number): void {
  setShadow(context, fontSize, { color: '#000000', blur: 0.16, down: 0.02 });
}

type Shadow = { color: string; blur: number; down: number };

function setShadow(context: CanvasRenderingContext2D, fontSize: number, { color, blur, down }: Shadow): void {
  const unit = fontSize * pixelsPerUnit(context);
  context.shadowColor = color;
  context.shadowBlur = blur * unit;
  context.shadowOffsetY = down * unit;
}

export function lookReach(style: TextStyle): number {
  const { x, y } = lookPad(style);
  return Math.max(x, y) + style.strokeWidth + 0.3 * style.fontSize;
}

function clearShadow(context: CanvasRenderingContext2D): void {
  context.shadowColor = 'transparent';
  context.shadowBlur = 0;
  context.shadowOffsetY = 0;
}
