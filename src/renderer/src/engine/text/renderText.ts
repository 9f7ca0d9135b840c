/** A text style as a picture, sized tightly round its words. */

import { isRtl } from '#shared/text/letters.ts';
import type { TextStyle } from '#shared/text/style.ts';
import { paintBox } from './box.ts';
import { setType, shownContent, wrap } from './lines.ts';
import { lookPad, paintLook, paintPiece } from './look.ts';
import { cutLine, planStretch, type StretchSpot, stretchedLettering } from './stretching.ts';

export type RenderedText = {
  /** `detail` pixels for each of the text's own. */
  canvas: HTMLCanvasElement;
  detail: number;
  width: number;
  height: number;
  signature: string;
  /** Only for a text that has a stretch. */
  spots?: StretchSpot[];
};

const MAX_SIDE = 4096;
const TOWARDS_RIGHT = { left: 0, center: 0.5, right: 1 };

/** Breaks lines at `maxWidth` pixels. */
export function renderText(style: TextStyle, maxWidth: number, detail = 1): RenderedText {
  const { width, height, lines } = layOut(style, maxWidth);
  const look = lookPad(style);
  const context = newContext(Math.ceil(width * detail), Math.ceil(height * detail));
  context.scale(context.canvas.width / width, context.canvas.height / height);
  paintBox(context, style, look.x, look.y, width - 2 * look.x, height - 2 * look.y, lines);

  setType(context, style);
  const spots: StretchSpot[] = [];
  for (const { text, x, w, y, rtl, cut } of lines) {
    context.direction = rtl ? 'rtl' : 'ltr';
    if (cut.pieces.length > 1) paintLook(context, style, stretchedLettering(context, cut, x + w, y));
    else paintPiece(context, style, text, x, y);
    for (const spot of cut.spots) spots.push({ ...spot, x: x + w - spot.x, y });
  }
  const rendered = { canvas: context.canvas, detail, width, height, signature: textSignature(style, maxWidth) };
  return style.stretch ? { ...rendered, spots } : rendered;
}

/** The room between a text's words and the edges of its picture, on each side. */
export function textMargins(style: TextStyle): { x: number; y: number } {
  const { fontSize, strokeWidth } = style;
  const look = lookPad(style);
  return {
    x: Math.ceil(0.45 * fontSize + strokeWidth) + look.x,
    y: Math.ceil(0.3 * fontSize + strokeWidth) + look.y,
  };
}

let ruler: CanvasRenderingContext2D | undefined;

function layOut(style: TextStyle, maxWidth: number) {
  const { fontSize, stretch } = style;
  ruler ??= newContext(1, 1);
  const measuring = ruler;
  setType(measuring, style);
  const texts = wrap(measuring, shownContent(style), maxWidth);
  const widths = texts.map((text) => measuring.measureText(text).width);
  const widest = Math.max(1, ...widths);
  const plan = stretch && planStretch(measuring, texts, stretch, fontSize);

  // A project made by a later version may know more places.
  const alignShare = TOWARDS_RIGHT[style.align] ?? TOWARDS_RIGHT.center;
  const growShare = TOWARDS_RIGHT[stretch?.grow ?? 'center'] ?? TOWARDS_RIGHT.center;
  // A growing line may pass the widest one. The same room on both sides keeps the text where it stands unstretched.
  const overhangs = widths.flatMap((w, i) => {
    const growth = plan?.[i]?.growth ?? 0;
    const left = (widest - w) * alignShare - growth * (1 - growShare);
    return [-left, left + w + growth - widest];
  });
  const margins = textMargins(style);
  const padX = margins.x + Math.max(0, ...overhangs);
  const padY = margins.y;
  const lineHeight = fontSize * style.lineHeight;
  const width = Math.min(MAX_SIDE, Math.ceil(widest + 2 * padX));
  const height = Math.min(MAX_SIDE, Math.ceil(lineHeight * texts.length + 2 * padY));

  const lines = texts.map((text, i) => {
    const natural = widths[i]!;
    const rtl = isRtl(text);
    measuring.direction = rtl ? 'rtl' : 'ltr';
    const cut = cutLine(measuring, text, plan?.[i]?.words ?? []);
    const x = padX + (width - 2 * padX - natural) * alignShare - (cut.width - natural) * (1 - growShare);
    return { text, cut, x, w: cut.width, y: padY + lineHeight * (i + 0.5), rtl };
  });
  return { width, height, lines };
}

const signatures = new WeakMap<TextStyle, { maxWidth: number; signature: string }>();

/** Changes with whatever changes the picture. Asking again for the same record costs nothing. */
export function textSignature(style: TextStyle, maxWidth: number): string {
  const known = signatures.get(style);
  if (known?.maxWidth === maxWidth) return known.signature;
  const signature = `${JSON.stringify(style)}|${Math.round(maxWidth)}`;
  signatures.set(style, { maxWidth, signature });
  return signature;
}

function newContext(width: number, height: number): CanvasRenderingContext2D {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  return canvas.getContext('2d', { willReadFrequently: true })!;
}
