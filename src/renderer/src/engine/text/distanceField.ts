/** The distance field of a text's plain letters, which solid letters are drawn from. */

import { distanceField, smoothField } from '#shared/layers/text3d.ts';
import { DEFAULT_TEXT, type TextStyle } from '#shared/text/style.ts';
import { layOutText } from './layout.ts';
import { renderText } from './renderText.ts';

export type TextField = {
  signature: string;
  /** The grid's size, and its numbers from the top row on. */
  w: number;
  h: number;
  data: Float32Array;
  /** What it covers, in project pixels, and how many of them one pixel of the grid is wide. */
  width: number;
  height: number;
  scale: number;
};

/** A font size of so many pixels of the grid keeps the letters' corners. */
const DETAIL = 160;
const MAX_SIDE = 1400;
const MAX_PIXELS = 900_000;

const plainStyles = new WeakMap<TextStyle, TextStyle>();

/** The style with nothing but what shapes its letters. The same record gives the same one. */
export function plainLetters(style: TextStyle): TextStyle {
  const known = plainStyles.get(style);
  if (known) return known;
  const { content, fontFamily, fontSize, bold, italic, align, lineHeight, spacing, caps } = style;
  const letters = { content, fontFamily, fontSize, bold, italic, align, lineHeight, spacing, caps };
  const made: TextStyle = { ...DEFAULT_TEXT, shadow: false, ...letters };
  plainStyles.set(style, made);
  return made;
}

/** Changes with whatever changes the field. */
export function fieldSignature(style: TextStyle, maxWidth: number): string {
  const { content, fontFamily, fontSize, bold, italic, align, lineHeight, spacing = 0, caps = false } = style;
  const width = Math.round(maxWidth);
  return JSON.stringify([content, fontFamily, fontSize, bold, italic, align, lineHeight, spacing, caps, width]);
}

/** Breaks lines at `maxWidth` project pixels. */
export function textField(style: TextStyle, maxWidth: number): TextField {
  const letters = plainLetters(style);
  const { width, height } = layOutText(letters, maxWidth);
  const most = Math.min(MAX_SIDE / Math.max(width, height), Math.sqrt(MAX_PIXELS / (width * height)));
  const { canvas } = renderText(letters, maxWidth, Math.min(DETAIL / style.fontSize, 0.99 * most));
  const { width: w, height: h } = canvas;
  const { data } = canvas.getContext('2d')!.getImageData(0, 0, w, h);
  const field = smoothField(distanceField(data, w, h), w, h);
  return { signature: fieldSignature(style, maxWidth), w, h, data: field, width, height, scale: width / w };
}
