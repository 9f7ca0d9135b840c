/**
 * Paints a photo frame as two pictures: the card with its shadow, which lies behind the clip's own picture, and the
 * border, which lies in front of it.
 */

import type { Size } from '#shared/geometry.ts';
import { type FrameStyle, frameBorders, frameLayerSize, type PhotoFrame } from '#shared/layers/photoFrame.ts';
import { writeCaption } from './caption.ts';
import { paintPaperClip, paintPin, paintTapes } from './holders.ts';
import { type Context, type Print, type PrintBox, tornEdge, withBorders } from './print.ts';
import { paintGrain, paintHoles, paintPhone } from './surfaces.ts';

export type FrameCanvases = { back: HTMLCanvasElement; front: HTMLCanvasElement };

export function frameCanvases(): FrameCanvases {
  return { back: document.createElement('canvas'), front: document.createElement('canvas') };
}

/** Radii are shares of the picture's shorter side. */
type Look = {
  /** The corner radius of the card, and that of the hole for the picture. */
  outside?: number;
  inside?: number;
  shadow?: number;
  torn?: true;
  details?: readonly ((context: Context, print: Print) => void)[];
};

const CARD = 0.008;

const LOOKS: Record<FrameStyle, Look> = {
  polaroid: { outside: CARD, details: [paintGrain, writeCaption] },
  tape: { outside: CARD, details: [paintTapes] },
  pin: { outside: CARD, details: [paintPin] },
  clip: { outside: CARD, details: [paintPaperClip] },
  film: { outside: 0.01, inside: 0.01, shadow: 0.7, details: [paintHoles] },
  phone: { outside: 0.14, inside: 0.14 - 0.045, details: [paintPhone] },
  torn: { torn: true, shadow: 0.8 },
  sticker: { outside: 0.08, inside: 0.04 },
};

/** The longest side of the canvases, in pixels. */
const LARGEST = 2200;

function resizeAndClear(canvas: HTMLCanvasElement, width: number, height: number): Context {
  canvas.width = width;
  canvas.height = height;
  return canvas.getContext('2d')!;
}

/** Paints the frame around a picture of w × h pixels. Returns the size of its layer. */
export function paintFrame({ back, front }: FrameCanvases, frame: PhotoFrame, w: number, h: number): Size {
  const layer = frameLayerSize(frame, w, h);
  const k = Math.min(1, LARGEST / Math.max(layer.width, layer.height));
  const [width, height] = [layer.width, layer.height].map((side) => Math.max(2, Math.round(side * k)));
  const picture = { x: (k * (layer.width - w)) / 2, y: (k * (layer.height - h)) / 2, w: k * w, h: k * h };
  const borders = frameBorders(frame, picture.w, picture.h);
  const print = { frame, m: Math.min(picture.w, picture.h), picture, outer: withBorders(picture, borders), borders };
  // A later version may know more styles.
  const look = LOOKS[frame.style] ?? {};

  paintCard(resizeAndClear(back, width!, height!), print, look);
  const context = resizeAndClear(front, width!, height!);
  if (!look.torn) paintBorder(context, print, look);
  for (const paint of look.details ?? []) {
    context.save();
    paint(context, print);
    context.restore();
  }
  return layer;
}

function roundedBox({ x, y, w, h }: PrintBox, radius: number): Path2D {
  const path = new Path2D();
  path.roundRect(x, y, w, h, radius);
  return path;
}

function paintCard(context: Context, { frame, m, outer }: Print, { outside = 0, shadow = 1, torn }: Look): void {
  context.shadowColor = `rgba(0, 0, 0, ${0.38 * shadow})`;
  context.shadowBlur = 0.06 * m;
  context.shadowOffsetY = 0.02 * m;
  context.fillStyle = frame.color;
  context.fill(torn ? tornEdge(outer, 0.018 * m) : roundedBox(outer, outside * m));
}

function paintBorder(context: Context, { frame, m, outer, picture }: Print, { outside = 0, inside = 0 }: Look): void {
  const border = roundedBox(outer, outside * m);
  border.addPath(roundedBox(picture, inside * m));
  context.fillStyle = frame.color;
  context.fill(border, 'evenodd');
}
