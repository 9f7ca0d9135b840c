/** Paints the words of a title in groups, each with its movement, opacity and blur. */

import { clamp } from '#shared/numbers.ts';
import type { TextStyle } from '#shared/text/style.ts';
import type { TextLine } from '../text/layout.ts';
import { lookReach, paintLook } from '../text/look.ts';
import { type Area, expandArea, type Lettering, paintBlurred, paintTogether } from '../text/paintTogether.ts';
import { letteringOf, type PlacedPiece } from './pieces.ts';

/** The movement of pieces that are painted together. Lengths are in pixels. */
export type GroupMotion = {
  opacity?: number;
  /** The scale, about the middle of the pieces. */
  scale?: number;
  down?: number;
  blur?: number;
  /** The pieces are cut off this far below the middle of the line. */
  floor?: number;
  /** The opacity at several places from left to right, as a gradient. */
  veil?: { x: number; opacity: number }[];
};

/** Pieces of one line that are painted together, with one look. */
export type Group = GroupMotion & { line: TextLine; placed: PlacedPiece[] };

export function paintGroup(context: CanvasRenderingContext2D, group: Group): void {
  const { line, placed, opacity = 1, scale = 1, down = 0, blur = 0, floor, veil } = group;
  if (opacity <= 0 || scale <= 0 || placed.length === 0) return;
  const { style, y } = line;
  context.save();
  turnWith(context, line);
  if (floor !== undefined) cutBelow(context, y + floor);
  const letters = letteringOf(context, line, placed);
  const ink = letters.ink();
  context.translate(0, down);
  scaleAbout(context, ink.x + ink.w / 2, y, scale);
  context.globalAlpha = opacity;
  const area = expandArea(ink, lookReach(style) + echoReach(style) + 3 * blur);
  const paint = (layer: CanvasRenderingContext2D) => paintWords(layer, style, letters);
  if (blur > 0) paintBlurred(context, area, blur, paint);
  else if (veil) {
    paintTogether(context, area, (layer) => {
      paint(layer);
      coverWith(layer, area, veil);
    });
  } else paint(context);
  context.restore();
}

/** Rotates the context as the line is rotated. */
export function turnWith(context: CanvasRenderingContext2D, { x, y, w, turn }: TextLine): void {
  if (turn === 0) return;
  context.translate(x + w / 2, y);
  context.rotate(turn);
  context.translate(-x - w / 2, -y);
}

function scaleAbout(context: CanvasRenderingContext2D, x: number, y: number, scale: number): void {
  context.translate(x, y);
  context.scale(scale, scale);
  context.translate(-x, -y);
}

function cutBelow(context: CanvasRenderingContext2D, y: number): void {
  const far = 1e5;
  context.beginPath();
  context.rect(-far, y - far, 2 * far, far);
  context.clip();
}

function coverWith(
  layer: CanvasRenderingContext2D,
  { x, y, w, h }: Area,
  veil: { x: number; opacity: number }[],
): void {
  const gradient = layer.createLinearGradient(x, 0, x + w, 0);
  for (const stop of veil) gradient.addColorStop(clamp((stop.x - x) / w, 0, 1), `rgb(0 0 0 / ${stop.opacity})`);
  layer.globalCompositeOperation = 'destination-in';
  layer.fillStyle = gradient;
  layer.fillRect(x, y, w, h);
}

function paintWords(context: CanvasRenderingContext2D, style: TextStyle, letters: Lettering): void {
  if (style.echo) paintEcho(context, style.fontSize, style.echo, letters);
  paintLook(context, style, letters);
}

/** Returns how many pixels the farthest echo is away from the words. */
export function echoReach({ echo, fontSize }: TextStyle): number {
  return echo ? echo.count * fontSize * Math.max(Math.abs(echo.x), Math.abs(echo.y)) : 0;
}

function paintEcho(
  context: CanvasRenderingContext2D,
  fontSize: number,
  { color, count, x, y }: NonNullable<TextStyle['echo']>,
  letters: Lettering,
): void {
  const area = expandArea(letters.ink(), 1);
  for (let k = count; k > 0; k--) {
    context.save();
    context.globalAlpha *= 0.8 * (1 - (k - 1) / (count + 0.5));
    context.translate(x * fontSize * k, y * fontSize * k);
    context.fillStyle = color;
    paintTogether(context, area, (layer) => letters.paint(layer, 'fillText'));
    context.restore();
  }
}
