/** What the tests of pieces draw with, in the page. */

import type { UiPiece } from '#shared/layers/piece.ts';
import { uiSpec } from '#shared/pieces/kinds.ts';
import { UiCanvas } from '#window/engine/pieces/UiCanvas.ts';

export * as drawing from '#window/engine/pieces/drawing.ts';
export { lowerPlace } from '#window/engine/pieces/lower.ts';
export { UiCanvas };

/** A piece in a clip of four seconds. */
export type Shot = { piece: UiPiece; t: number };

export function drawPiece({ piece, t }: Shot): CanvasRenderingContext2D {
  const picture = new UiCanvas();
  picture.render(piece, t, 4, 300);
  return picture.canvas.getContext('2d')!;
}

/** The free pixels on both sides of a drawn piece, not counting shadows; null when nothing is drawn. */
export function roomBeside(shot: Shot): { left: number; right: number } | null {
  const context = drawPiece(shot);
  const { width, height } = context.canvas;
  const { data } = context.getImageData(0, 0, width, height);
  const isInked = (x: number) => {
    for (let y = 0; y < height; y++) if (data[4 * (y * width + x) + 3]! > 200) return true;
    return false;
  };
  const inked = Array.from({ length: width }, (_, x) => x).filter(isInked);
  return inked.length > 0 ? { left: inked[0]!, right: width - 1 - inked.at(-1)! } : null;
}

/** How much is still drawn at the edge of a piece's layer, 0 to 255: what is larger ends in a straight line. */
export function edgeOpacity(shot: Shot): number {
  const context = drawPiece(shot);
  const { width, height } = context.canvas;
  const { data } = context.getImageData(0, 0, width, height);
  const isEdge = (pixel: number) => {
    const [x, y] = [pixel % width, Math.floor(pixel / width)];
    return x === 0 || y === 0 || x === width - 1 || y === height - 1;
  };
  return data.reduce((most, value, i) => (i % 4 === 3 && isEdge((i - 3) / 4) ? Math.max(most, value) : most), 0);
}

type Band = { left: number; right: number; top: number; bottom: number };

/** The contrast between letters in a part of the layer and a grey of that brightness behind them, 0 to 255. */
export function letterContrast(shot: Shot, grey: number, { left, right, top, bottom }: Band): number {
  const { canvas } = drawPiece(shot);
  const { width, height } = canvas;
  const context = document.createElement('canvas').getContext('2d')!;
  Object.assign(context.canvas, { width, height });
  context.fillStyle = `rgb(${grey} ${grey} ${grey})`;
  context.fillRect(0, 0, width, height);
  context.drawImage(canvas, 0, 0);
  const { data } = context.getImageData(left * width, top * height, (right - left) * width, (bottom - top) * height);
  return data.reduce((most, value, i) => (i % 4 === 1 ? Math.max(most, Math.abs(value - grey)) : most), 0);
}

/** A run of letters; lengths are shares of the card. */
export type WrittenText = { text: string; left: number; right: number; y: number };

/**
 * Returns the texts that a piece draws in a clip of eight seconds, in order. Counting numbers are drawn digit by digit.
 */
export function writtenTexts({ piece, t }: Shot): WrittenText[] {
  const runs: WrittenText[] = [];
  const side = 1080;
  const { w, h } = uiSpec(piece.kind);
  const surfaces = CanvasRenderingContext2D.prototype;
  const { fillText } = surfaces;
  surfaces.fillText = function (text, x, y) {
    if (!text) return;
    const { canvas } = this;
    const box = this.measureText(text);
    const at = this.getTransform();
    const alongX = (x: number) => (at.a * x + at.c * y + at.e - canvas.width / 2) / (w * side) + 0.5;
    const alongY = (at.b * x + at.d * y + at.f - canvas.height / 2) / (h * side) + 0.5;
    runs.push({
      text,
      left: alongX(x - box.actualBoundingBoxLeft),
      right: alongX(x + box.actualBoundingBoxRight),
      y: alongY,
    });
  };
  new UiCanvas().render(piece, t, 8, side);
  surfaces.fillText = fillText;
  return runs;
}
