/**
 * Paints marks on single words, such as a highlighter. They are placed by the real size of the letters, in any font.
 */

import { hexRgb01, luma } from '#shared/color/rgb.ts';
import type { MarkKind, TextStyle } from '#shared/text/style.ts';
import { paintLook } from '../text/look.ts';
import type { Area, Lettering } from '../text/paintTogether.ts';
import { penLine, penRing, strokeTo } from './pen.ts';

type MarkedWord = {
  style: TextStyle;
  /** The colour of the mark. */
  color: string;
  letters: Lettering;
  /** The area of the letters. */
  ink: Area;
  /** The top and bottom of all marked words in the line, which are at least as high as a capital. */
  top: number;
  bottom: number;
  rtl: boolean;
  seed: number;
};

/** Paints the first part of a mark: `q` is its share. The context has its colour already. */
type Mark = (context: CanvasRenderingContext2D, word: MarkedWord, q: number) => void;

/** Null for a mark that only colours the letters. */
export const MARK_PAINTERS: Record<MarkKind, Mark | null> = {
  marker(context, { style, color, letters, ink, top, bottom, rtl }, q) {
    const { fontSize } = style;
    const reach = 0.1 * fontSize;
    const lean = 0.06 * fontSize;
    const width = (ink.w + 2 * reach) * q;
    const left = rtl ? ink.x + ink.w + reach - width : ink.x - reach;
    const bar = new Path2D();
    bar.moveTo(left + lean, top - 0.06 * fontSize);
    bar.lineTo(left + width + lean, top - 0.11 * fontSize);
    bar.lineTo(left + width - lean, bottom + 0.09 * fontSize);
    bar.lineTo(left - lean, bottom + 0.14 * fontSize);
    context.fill(bar);
    context.clip(bar);
    paintLook(context, readableOn(color, style), letters);
  },
  circle(context, { style, ink, rtl, seed }, q) {
    const { fontSize } = style;
    const rx = ink.w / 2 + 0.2 * fontSize;
    const ry = ink.h / 2 + 0.2 * fontSize;
    strokeTo(context, penRing(ink.x + ink.w / 2, ink.y + ink.h / 2, rx, ry, rtl, seed), q, 0.075 * fontSize);
  },
  underline(context, { style, ink, bottom, rtl, seed }, q) {
    const { fontSize } = style;
    const over = 0.06 * fontSize;
    const line = penLine(ink.x - over, ink.x + ink.w + over, bottom + 0.13 * fontSize, fontSize, rtl, seed);
    strokeTo(context, line, q, 0.1 * fontSize);
  },
  color: null,
};

/**
 * Returns the style of letters on a highlighter: without a shadow, and black or white if their colour is too similar.
 */
function readableOn(marker: string, style: TextStyle): TextStyle {
  const flat = { ...style, shadow: false, glow: undefined, drop: undefined };
  const bright = luma(...hexRgb01(marker));
  const isFull = style.color.startsWith('#');
  if (isFull && Math.abs(luma(...hexRgb01(style.color)) - bright) > 0.45) return flat;
  const color = bright > 0.5 ? '#111111' : '#ffffff';
  return { ...flat, color, fill2: undefined, outline2: undefined, strokeWidth: 0 };
}
