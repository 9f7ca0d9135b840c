/** Paints the box behind a text, in all its shapes. */

import type { BoxShape, TextStyle } from '#shared/text/style.ts';

export type BoxLine = {
  /** The left edge of the words. */
  x: number;
  w: number;
  /** The middle of the line. */
  y: number;
  rtl: boolean;
};

type Block = { x: number; y: number; w: number; h: number; lines: readonly BoxLine[]; fontSize: number };

const SHAPES: Record<BoxShape, (context: CanvasRenderingContext2D, block: Block) => void> = {
  round(context, { x, y, w, h, fontSize }) {
    fillRound(context, x, y, w, h, Math.min(0.25 * fontSize, h / 2));
  },
  pill(context, { x, y, w, h, fontSize }) {
    fillRound(context, x, y, w, h, h / 2 > 1.2 * fontSize ? 0.6 * fontSize : h / 2);
  },
  sharp(context, { x, y, w, h }) {
    context.fillRect(x, y, w, h);
  },
  under(context, { lines, fontSize }) {
    for (const line of lines) {
      context.fillRect(line.x - 0.15 * fontSize, line.y + 0.02 * fontSize, line.w + 0.3 * fontSize, 0.36 * fontSize);
    }
  },
  frame(context, { x, y, w, h, fontSize }) {
    const line = Math.max(2, 0.06 * fontSize);
    const inset = line / 2 + 0.08 * fontSize;
    context.lineWidth = line;
    context.beginPath();
    context.roundRect(x + inset, y + line / 2, w - 2 * inset, h - line, 0.08 * fontSize);
    context.stroke();
  },
  slant(context, { x, y, w, h, fontSize }) {
    const lean = Math.min(0.35 * fontSize, 0.2 * w);
    context.beginPath();
    context.moveTo(x + lean, y);
    context.lineTo(x + w, y);
    context.lineTo(x + w - lean, y + h);
    context.lineTo(x, y + h);
    context.fill();
  },
  side(context, { x, y, w, h, lines, fontSize }) {
    const bar = Math.max(3, 0.12 * fontSize);
    const atRight = lines.some((line) => line.rtl);
    context.fillRect(atRight ? x + w - bar : x, y, bar, h);
  },
};

/** Paints the style's box behind a block of text. Does nothing if the style has no box. */
export function paintBox(
  context: CanvasRenderingContext2D,
  { bgColor, box = 'round', fontSize }: TextStyle,
  x: number,
  y: number,
  w: number,
  h: number,
  lines: readonly BoxLine[],
): void {
  // In a picture of the largest size, the margins can leave no room.
  if (!bgColor || w <= 0 || h <= 0) return;
  context.fillStyle = bgColor;
  context.strokeStyle = bgColor;
  // A project made by a later version may know more shapes.
  const paint = Object.hasOwn(SHAPES, box) ? SHAPES[box] : SHAPES.round;
  paint(context, { x, y, w, h, lines, fontSize });
}

function fillRound(
  context: CanvasRenderingContext2D,
  x: number,
  y: number,
  w: number,
  h: number,
  radius: number,
): void {
  context.beginPath();
  context.roundRect(x, y, w, h, radius);
  context.fill();
}
